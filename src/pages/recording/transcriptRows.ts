import { computed, watch } from 'vue'
import type { LiveSentence } from '@/common/types/liveTranscript'
import type { AttachPoint } from '@/common/types/recording'
import type { ViewListRow } from '@/components/uni-view-list/uni-view-list.vue'
import {
  attachPoints,
  liveSentences,
  partialSentence,
  recognitionLanguage,
  recordId,
} from '@/store/recording/recordingState'

interface TranscriptRow extends ViewListRow {
  sentence: LiveSentence
  /** Taken while it was spoken. */
  pictures: AttachPoint[]
  /** Nothing of it has been recognised yet. */
  isAwaited: boolean
  /** A later sentence is translated: this one never will be. */
  isPassedOver: boolean
}

/** What the speech recognition writes for a while in which it heard nothing. */
const silenceNote = 'task_failed: request timeout after 23 seconds'

/** The live transcript as the rows of a list. */
export function useTranscriptRows() {
  /** Sentences are corrected in place, so that each keeps its row. */
  const keys = new WeakMap<LiveSentence, string>()
  let keyCount = 0

  function keyOf(sentence: LiveSentence): string {
    const key = keys.get(sentence) ?? String(++keyCount)
    keys.set(sentence, key)
    return key
  }

  const sentences = computed(visibleSentences)

  /** A picture stays under its sentence, also when an earlier one is corrected. */
  const anchors = new Map<number, LiveSentence>()
  watch(recordId, () => anchors.clear(), { flush: 'sync' })

  const picturesBySentence = computed(() => {
    const timePoints = new Set(attachPoints.value.map(({ time_point }) => time_point))
    for (const timePoint of anchors.keys())
      if (!timePoints.has(timePoint)) anchors.delete(timePoint)

    const pictures = new Map<LiveSentence, AttachPoint[]>()
    const inOrder = attachPoints.value.toSorted((one, other) => one.time_point - other.time_point)
    for (const picture of inOrder) {
      const known = anchors.get(picture.time_point)
      const isThere = known && sentences.value.includes(known)
      const sentence = isThere ? known : sentenceAt(picture.time_point, sentences.value)
      if (!sentence) continue
      anchors.set(picture.time_point, sentence)
      pictures.set(sentence, [...(pictures.get(sentence) ?? []), picture])
    }
    return pictures
  })

  return computed(() => {
    const lastTranslated = sentences.value.findLastIndex(
      ({ translation_text }) => translation_text !== '',
    )
    return sentences.value.map((sentence, index): TranscriptRow => {
      const isAwaited = sentence === partialSentence.value && isBlank(sentence)
      const pictures = picturesBySentence.value.get(sentence) ?? []
      return {
        key: keyOf(sentence),
        type: isAwaited ? 1 : pictures.length ? 2 : 0,
        paddingTop: index ? 10 : 0,
        sentence,
        pictures,
        isAwaited,
        isPassedOver: index < lastTranslated && !sentence.translation_text,
      }
    })
  })
}

function visibleSentences(): LiveSentence[] {
  const heard = liveSentences.value.filter(({ text }) => !text.includes(silenceNote))
  // While the language is still being found, sentences without words come and go.
  const shown =
    recognitionLanguage.value === 'auto'
      ? heard.filter((sentence, index) => hasContent(sentence) || index === heard.length - 1)
      : heard
  return partialSentence.value ? [...shown, partialSentence.value] : shown
}

/** The one that was being spoken, else the first. */
function sentenceAt(timePoint: number, sentences: readonly LiveSentence[]) {
  const spoken = sentences.filter(hasContent)
  return spoken.findLast((sentence) => startOf(sentence) <= timePoint) ?? spoken[0]
}

function startOf({ words, begin_time }: LiveSentence): number {
  return words[0]?.begin_time ?? begin_time
}

function hasContent({ words, text }: LiveSentence): boolean {
  return words.length > 0 || text.trim() !== ''
}

function isBlank({ text, translation_text }: LiveSentence): boolean {
  return !text.trim() && !translation_text.trim()
}
