import type { RichTextNode } from '@/platform/surfaces/richText'

export type PieceMemory = ReturnType<typeof pieceMemory>

type Piece = readonly RichTextNode[]

/**
 * Keeps nodes by the text that they were made from, so that the next state of a text makes only
 * what it changed, and whoever compares nodes sees at once which ones are new.
 */
export function pieceMemory() {
  let last = new Map<string, Piece>()
  let current = new Map<string, Piece>()
  return {
    /**
     * The nodes that `make` makes from a text in a kind of place. It gets a copy of the text, so
     * that they don't keep the whole text alive that this one was cut from.
     */
    take(kind: string, text: string, make: (copy: string) => Piece): Piece {
      const source = `${kind}:${text}`
      const piece = current.get(source) ?? last.get(source) ?? make(source.slice(kind.length + 1))
      current.set(source, piece)
      return piece
    },
    /** What wasn't taken since the last turn is forgotten, and what is given here known. */
    turn(known: readonly { source: string; nodes: Piece }[]) {
      last = current
      for (const { source, nodes } of known) last.set(source, nodes)
      current = new Map()
    },
    forget() {
      current.clear()
    },
  }
}
