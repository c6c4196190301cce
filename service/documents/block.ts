/** A part of a document. */
export type Block = Paragraph | Table

export interface Paragraph {
  /** A "label" tells who speaks and when; an "aside" is the same text in another language. */
  kind: 'title' | 'heading' | 'subheading' | 'text' | 'point' | 'label' | 'aside'
  text: string
  /** The same text in pieces, where not all of it looks the same. */
  pieces?: Piece[]
  /** How deep a point stands in its list; 0 or missing for the list itself. */
  level?: number
  /** That of a numbered point. */
  number?: number
  /** What the text is written in, where that isn't the language of the document. */
  language?: string
}

export interface Piece {
  text: string
  isBold?: boolean
  isItalic?: boolean
}

/** Its first row names the columns, unless `isPlain`: then the first column names the rows. */
export interface Table {
  kind: 'table'
  rows: string[][]
  isPlain: boolean
}

/** A whole document, and what most of it is written in: "en-US", "ko" and the like. */
export interface Document {
  language: string
  blocks: Block[]
}

export function piecesOf({ text, pieces }: Paragraph): Piece[] {
  return pieces ?? [{ text }]
}

export function titleOf(blocks: Block[]) {
  return blocks.flatMap((block) => (block.kind === 'title' ? block.text : []))[0] ?? ''
}

/** What each column of a table takes of its width. */
export function columnShares({ rows, isPlain }: Table) {
  const columns = Math.max(...rows.map((row) => row.length))
  const first = isPlain ? 0.28 : columns === 1 ? 1 : columns === 3 ? 0.5 : 1 / columns
  return Array.from({ length: columns }, (_, column) =>
    column === 0 ? first : (1 - first) / (columns - 1),
  )
}
