import { literalPattern } from '@/common/detail/literalText'

/** A part of a text; that which was searched for is a hit. */
interface HighlightSegment {
  text: string
  isHit: boolean
}

/** All sentences that hold the query, in whichever case. */
export function findSentences<Sentence extends { text: string }>(
  sentences: readonly Sentence[],
  query: string,
): Sentence[] {
  const pattern = literalPattern(query, 'i')
  return pattern ? sentences.filter(({ text }) => pattern.test(text)) : []
}

export function highlightSegments(text: string, query: string): HighlightSegment[] {
  const pattern = literalPattern(query, 'gi')
  const segments: HighlightSegment[] = []
  let at = 0
  const add = (end: number, isHit: boolean) => {
    if (end <= at) return
    const last = segments.at(-1)
    const piece = text.slice(at, end)
    if (last?.isHit === isHit) last.text += piece
    else segments.push({ text: piece, isHit })
    at = end
  }
  for (const { index, 0: hit } of pattern ? text.matchAll(pattern) : []) {
    add(index, false)
    add(index + hit.length, true)
  }
  add(text.length, false)
  return segments
}
