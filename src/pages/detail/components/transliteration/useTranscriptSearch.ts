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
  /** As it stands in the field. */
  const query = ref('')
  /** What is marked in the sentences. */
  const keyword = ref('')
  const results = shallowRef<readonly TranscriptSentence[]>([])
  const index = ref(0)
  const hit = computed(() => results.value[index.value])
  /** Where the list goes: another object each time, also when it is the same place. */
  const target = shallowRef<{ sentence: TranscriptSentence }>()
  let moving: ReturnType<typeof setTimeout> | undefined
  let frame = 0

  function goToHit() {
    clearTimeout(moving)
    moving = setTimeout(() => {
      if (hit.value) target.value = { sentence: hit.value }
    }, typingPause)
  }

  function search() {
    const text = query.value
    const before = hit.value && sentenceKey(hit.value)
    results.value = findSentences(sentences(), text)
    const same = results.value.findIndex((sentence) => sentenceKey(sentence) === before)
    index.value = Math.max(0, same)
    cancelAnimationFrame(frame)
    frame = requestAnimationFrame(() => (keyword.value = text))
    goToHit()
  }

  function clear() {
    clearTimeout(moving)
    cancelAnimationFrame(frame)
    query.value = ''
    keyword.value = ''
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

  watch(sentences, () => isOpen.value && void nextTick(() => isOpen.value && search()))
  onBeforeUnmount(() => {
    clearTimeout(moving)
    cancelAnimationFrame(frame)
  })

  return reactive({
    isOpen,
    query,
    keyword,
    results,
    index,
    hit,
    hitKey: computed(() => (hit.value ? sentenceKey(hit.value) : '')),
    target,
    /** As the user types. */
    type(text: string) {
      if (text.trim()) trackClick('转写内容搜索', { page_model: 120 })
      query.value = text
      cancelAnimationFrame(frame)
      // The letter, what it finds and the marks are drawn one after the other: they are too much for
      // one frame.
      frame = requestAnimationFrame(() => (frame = requestAnimationFrame(search)))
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
