import type { AttachmentRow } from '@/common/detail/recordDetail'
import { sentenceAtTime, sentenceKey } from '@/common/detail/transcriptSentences'
import type { TranscriptSentence } from '@/common/types/transcripts'

/** The sentences that pictures can belong to: one that starts at 0 without a text is no place. */
export function sentencesWithRoom(sentences: readonly TranscriptSentence[]): TranscriptSentence[] {
  return sentences.filter(({ begintime, text }) => begintime > 0 || text.trim())
}

/** The pictures that were taken during each sentence, by its key, earliest first. */
export function placePictures(
  sentences: readonly TranscriptSentence[],
  pictures: readonly AttachmentRow[],
): Map<string, AttachmentRow[]> {
  const places = new Map<string, AttachmentRow[]>()
  if (!pictures.length) return places
  const withRoom = sentencesWithRoom(sentences)
  for (const picture of pictures.toSorted((one, other) => one.time_point - other.time_point)) {
    const sentence = sentenceAtTime(withRoom, picture.time_point)
    if (!sentence) continue
    const key = sentenceKey(sentence)
    places.set(key, [...(places.get(key) ?? []), picture])
  }
  return places
}
