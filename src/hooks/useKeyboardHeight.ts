import { onUnmounted, ref, type Ref } from 'vue'
import { keyboardHeight, watchKeyboardHeight } from '@/platform/keyboard'

/** In px; 0 while the soft keyboard is hidden. */
export function useKeyboardHeight(): Readonly<Ref<number>> {
  const height = ref(keyboardHeight())
  onUnmounted(watchKeyboardHeight((changed) => (height.value = changed)))
  return height
}
