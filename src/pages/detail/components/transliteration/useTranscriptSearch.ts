import { computed, nextTick, onBeforeUnmount, reactive, ref, shallowRef, watch } from 'vue'
import { replaceNext } from '@/common/detail/literalText'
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
  /** -1 behind the last one. */
  const index = ref(0)
  /** Where the current place in the sentence is looked for: behind what was replaced there. */
  const from = ref(0)
  /** What the sentence reads once the place is replaced. */
  let replacement: { key: string; text: string; end: number } | undefined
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
    const all = sentences()
    results.value = findSentences(all, text)
    const replaced = all.find(
      (one) => sentenceKey(one) === replacement?.key && one.text === replacement.text,
    )
    if (replaced) goBehind(all, replaced, replacement?.end ?? 0)
    else if (index.value >= 0) {
      const same = results.value.findIndex((sentence) => sentenceKey(sentence) === before)
      index.value = Math.max(0, same)
    }
    cancelAnimationFrame(frame)
    frame = requestAnimationFrame(() => (keyword.value = text))
    goToHit()
  }

  /** To the next place that the user hasn't seen yet. Those that were skipped stay as they are. */
  function goBehind(all: readonly TranscriptSentence[], replaced: TranscriptSentence, end: number) {
    replacement = undefined
    const isLeft = replaceNext(replaced.text, query.value, '', end) !== null
    from.value = isLeft ? end : 0
    const rest = new Set(all.slice(all.indexOf(replaced) + (isLeft ? 0 : 1)))
    index.value = results.value.findIndex((sentence) => rest.has(sentence))
  }

  function startAgain() {
    from.value = 0
    replacement = undefined
    if (index.value < 0) index.value = 0
  }

  function clear() {
    startAgain()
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
    const start = index.value < 0 && by < 0 ? 0 : index.value
    startAgain()
    index.value = (start + by + count) % count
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
    from,
    hitKey: computed(() => (hit.value ? sentenceKey(hit.value) : '')),
    target,
    /** As the user types. */
    type(text: string) {
      if (text.trim()) trackClick('转写内容搜索', { page_model: 120 })
      query.value = text
      startAgain()
      cancelAnimationFrame(frame)
      // The letter, what it finds and the marks are drawn one after the other: they are too much for
      // one frame.
      frame = requestAnimationFrame(() => (frame = requestAnimationFrame(search)))
    },
    step,
    /** The current place is about to be replaced. False for one that reads so already: it is done. */
    replacing(text: string): boolean {
      const sentence = hit.value
      const next = sentence && replaceNext(sentence.text, query.value, text, from.value)
      replacement = next ? { key: sentenceKey(sentence), ...next } : undefined
      if (next?.text !== sentence?.text) return true
      search()
      return false
    },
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
