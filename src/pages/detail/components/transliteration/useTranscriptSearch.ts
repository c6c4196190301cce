import { computed, nextTick, onBeforeUnmount, reactive, ref, shallowRef, watch } from 'vue'
import { trackClick } from '@/common/tracking/tracking'
import { sentenceKey } from '@/common/detail/transcriptSentences'
import type { TranscriptSentence } from '@/common/types/transcripts'
import { findSentences } from '../../transcriptSearch'

/** In ms: the list moves once the user pauses. */
const typingPause = 80

export type TranscriptSearch = ReturnType<typeof useTranscriptSearch>

/** Looks for a text in all sentences, and goes from one that holds it to the next. */
export function useTranscriptSearch(sentences: () => readonly TranscriptSentence[]) {
  const isOpen = ref(false)
  const query = ref('')
  const results = shallowRef<readonly TranscriptSentence[]>([])
  const index = ref(0)
  const hit = computed(() => results.value[index.value])
  /** Where the list goes: another object each time, also when it is the same place. */
  const target = shallowRef<{ sentence: TranscriptSentence }>()
  let moving: ReturnType<typeof setTimeout> | undefined

  function goToHit() {
    clearTimeout(moving)
    moving = setTimeout(() => {
      if (hit.value) target.value = { sentence: hit.value }
    }, typingPause)
  }

  function search(text: string) {
    const before = hit.value && sentenceKey(hit.value)
    query.value = text
    results.value = findSentences(sentences(), text)
    const same = results.value.findIndex((sentence) => sentenceKey(sentence) === before)
    index.value = Math.max(0, same)
    goToHit()
  }

  function clear() {
    clearTimeout(moving)
    query.value = ''
    results.value = []
    index.value = 0
    target.value = undefined
  }

  function step(by: 1 | -1) {
    const count = results.value.length
    if (!count) return
    index.value = (index.value + by + count) % count
    goToHit()
  }

  watch(sentences, () => isOpen.value && void nextTick(() => isOpen.value && search(query.value)))
  onBeforeUnmount(() => clearTimeout(moving))

  return reactive({
    isOpen,
    query,
    results,
    index,
    hit,
    hitKey: computed(() => (hit.value ? sentenceKey(hit.value) : '')),
    target,
    /** As the user types. */
    type(text: string) {
      if (text.trim()) trackClick('转写内容搜索', { page_model: 120 })
      search(text)
    },
    step,
    clear,
    toggle() {
      clear()
      isOpen.value = !isOpen.value
    },
    close() {
      clear()
      isOpen.value = false
    },
  })
}
