import { lastBegun } from '@/common/detail/transcriptSentences'
import type { TranscriptSentence } from '@/common/types/transcripts'

/** As many sentences as can run on below a later one. */
const overlaps = 8

/** In ms. Without any time of its own it lasts until the next one begins, the last one for ever. */
function endOf(sentences: readonly TranscriptSentence[], index: number): number {
  const sentence = sentences[index]
  if (!sentence) return 0
  if (sentence.endtime > 0) return sentence.endtime
  const lastWord = sentence.words.at(-1)
  if (lastWord && lastWord.endtime > 0) return lastWord.endtime
  const next = sentences[index + 1]
  return next && next.begintime > sentence.begintime ? next.begintime : Infinity
}

/**
 * The sentence that is heard at a time in ms: of those that last until then the one that began last.
 * In a silence it is the last that was heard, before all of them the first.
 */
export function heardSentence(
  sentences: readonly TranscriptSentence[],
  time: number,
): TranscriptSentence | null {
  const begun = lastBegun(sentences, time)
  for (let index = begun; index >= 0 && index > begun - overlaps; index--) {
    if (endOf(sentences, index) >= time) return sentences[index] ?? null
  }
  return sentences[Math.max(0, begun)] ?? null
}
