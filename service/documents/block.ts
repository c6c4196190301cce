/** A part of a document. The first row of a table names its columns, unless `isPlain`. */
export type Block =
  | { kind: 'title' | 'heading' | 'subheading' | 'text' | 'point'; text: string }
  | { kind: 'table'; rows: string[][]; isPlain: boolean }

/** What each column of a table takes of its width. */
export function columnShares({ rows, isPlain }: Extract<Block, { kind: 'table' }>) {
  const columns = rows[0]?.length ?? 0
  const first = isPlain ? 0.28 : 0.5
  return Array.from({ length: columns }, (_, column) =>
    column === 0 ? first : (1 - first) / (columns - 1),
  )
}
