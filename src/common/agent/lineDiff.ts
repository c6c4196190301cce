export interface DiffLine {
  /** The places in the old and the new text. */
  key: string
  kind: 'unchanged' | 'added' | 'removed'
  text: string
}

export interface LineDiff {
  lines: readonly DiffLine[]
  /** The texts are too long to be compared. */
  fallback: boolean
}

const mostCells = 250_000

/** What changed from one text to the other, line by line. A changed line goes before it comes anew. */
export function diffLines(before = '', after = ''): LineDiff {
  const old = before ? before.split('\n') : []
  const now = after ? after.split('\n') : []
  const width = now.length + 1
  const cells = (old.length + 1) * width
  if (cells > mostCells) return { lines: [], fallback: true }

  /** How many lines the rests of both texts have in common, from each pair of places on. */
  const common = new Uint32Array(cells)
  const at = (i: number, j: number) => common[i * width + j] ?? 0
  for (let i = old.length - 1; i >= 0; i--) {
    for (let j = now.length - 1; j >= 0; j--) {
      common[i * width + j] =
        old[i] === now[j] ? at(i + 1, j + 1) + 1 : Math.max(at(i + 1, j), at(i, j + 1))
    }
  }

  const lines: DiffLine[] = []
  let i = 0
  let j = 0
  while (i < old.length || j < now.length) {
    const key = `${i}:${j}`
    const [gone, come] = [old[i], now[j]]
    if (gone !== undefined && gone === come) {
      lines.push({ key, kind: 'unchanged', text: gone })
      i++
      j++
    } else if (come !== undefined && (gone === undefined || at(i, j + 1) > at(i + 1, j))) {
      lines.push({ key, kind: 'added', text: come })
      j++
    } else {
      lines.push({ key, kind: 'removed', text: gone ?? '' })
      i++
    }
  }
  return { lines, fallback: false }
}
