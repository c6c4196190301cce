import { ref, watch, type Ref } from 'vue'
import {
  draftKey,
  isBeingSaved,
  keepDraftText,
  readDraftText,
  type DraftPlace,
} from '@/store/drafts'

/**
 * What stands in a field that is always there. It is kept until the field is emptied, or the text saved,
 * perhaps by the page before this one.
 */
export function useDraft(place: () => DraftPlace): Ref<string> {
  const text = ref('')
  watch(
    [() => draftKey(place()), () => isBeingSaved(place())],
    () => (text.value = readDraftText(place())),
    { immediate: true, flush: 'sync' },
  )
  watch(text, () => keepDraftText(place(), text.value), { flush: 'sync' })
  return text
}
