import { readTranscriptPage, type TranscriptSentence } from '../types/transcripts'

/** Null when the page has no sentences or one that can't be placed: it counts as failed. */
export function parseTranscriptSentences(value: unknown): TranscriptSentence[] | null {
  return readTranscriptPage(value)?.transcripts.sentences ?? null
}

/** Ids repeat between the channels of a recording. */
export function sentenceKey({ channelid, sentenceid }: SentencePlace): string {
  return `${channelid}-${sentenceid}`
}

export type SentencePlace = Pick<TranscriptSentence, 'channelid' | 'sentenceid'>

/** The sentence that is heard at a time in ms: the last that has begun, before all of them the first. */
export function sentenceAtTime<Sentence extends { begintime: number }>(
  sentences: readonly Sentence[],
  time: number,
): Sentence | null {
  if (!(time >= 0) || !Number.isFinite(time)) return null
  return sentences[Math.max(0, lastBegun(sentences, time))] ?? null
}

/** The index of the last sentence that has begun by then, -1 before the first. */
export function lastBegun(sentences: readonly { begintime: number }[], time: number): number {
  // Asked at every tick of the player, also in a recording with 6,000 sentences.
  let first = 0
  let end = sentences.length
  while (first < end) {
    const middle = (first + end) >> 1
    if ((sentences[middle]?.begintime ?? 0) <= time) first = middle + 1
    else end = middle
  }
  return first - 1
}
