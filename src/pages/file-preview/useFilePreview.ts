/*
 * Loads a handed-over file as text and tracks what the page should show for it. `load` runs once
 * at the start and can be called again to retry; it moves `state` from loading to one of the four
 * outcomes. After each wait `isCurrent` decides whether the result may still be used.
 */
import { computed, onBeforeUnmount, ref, watch } from 'vue'
import { AgentError } from '@/common/agent/agentFailure'
import { agentErrorTextOr, type AgentTexts } from '@/common/agent/agentTexts'
import { previewByteLimit, readChartHtml } from '@/common/agent/readChartHtml'
import type { FilePreviewEntry } from '@/store/agent/filePreviewHandoff'

export type FilePreview = ReturnType<typeof useFilePreview>

/** The text of a file, for as long as the page is open and the file is the user's to see. */
export function useFilePreview(taken: FilePreviewEntry | undefined, copy: () => AgentTexts) {
  const state = ref<'loading' | 'ready' | 'empty' | 'too-large' | 'failed'>('loading')
  const text = ref('')
  const failureText = ref('')
  let isOpen = true
  onBeforeUnmount(() => (isOpen = false))

  /** Once it belongs to another conversation, user or space, it stays away. */
  const isGone = ref(!taken)
  const entry = computed(() => (isGone.value ? undefined : taken))
  watch(
    () => taken?.isCurrent() ?? false,
    (isCurrent) => {
      if (isCurrent) return
      // Nothing sets this back, so a file that becomes current again is still withheld.
      isGone.value = true
      text.value = ''
    },
  )
  // Asks the entry directly as well, because the watcher runs a little after the change and
  // `isGone` may lag behind.
  const isCurrent = () => isOpen && !isGone.value && taken?.isCurrent() === true

  async function load() {
    if (!taken?.format || !isCurrent()) return
    state.value = 'loading'
    text.value = failureText.value = ''
    // An unknown size counts as 0 and goes on to the reader, which has its own limit.
    if ((taken.size ?? 0) > previewByteLimit) return void (state.value = 'too-large')
    try {
      const path = await taken.getLocalFile()
      const read = isCurrent() ? await readChartHtml(path) : ''
      if (!isCurrent()) return
      text.value = read ?? ''
      // `undefined` means over the limit, while an empty string is a file without text.
      if (read === undefined) state.value = 'too-large'
      else state.value = read.trim() ? 'ready' : 'empty'
    } catch (failure) {
      if (isCurrent()) fail(failure)
    }
  }
  void load()

  function fail(failure?: unknown) {
    // Callers outside `load` can reach this too, so it checks for itself.
    if (!isCurrent()) return
    failureText.value = explain(failure, copy().filePreviewLoadFailed)
    state.value = 'failed'
  }

  function explain(failure: unknown, fallback: string): string {
    return failure instanceof AgentError
      ? agentErrorTextOr(failure.detail, copy(), fallback)
      : fallback
  }

  return { entry, state, text, failureText, isCurrent, load, fail, explain }
}
