import { computed, onUnmounted, ref, type Ref } from 'vue'
import { keyboardHeight, watchKeyboardHeight, watchPageShift } from '@/platform/keyboard'

/** In px; 0 while the soft keyboard is hidden. */
export function useKeyboardHeight(): Readonly<Ref<number>> {
  const height = ref(keyboardHeight())
  onUnmounted(watchKeyboardHeight((changed) => (height.value = changed)))
  return height
}

/**
 * In px: how far the keyboard's edge is above the page's lower end. That is less than its height once the
 * browser has moved the page up.
 */
export function useKeyboardEdge(): Readonly<Ref<number>> {
  const height = useKeyboardHeight()
  const shift = ref(0)
  onUnmounted(watchPageShift((changed) => (shift.value = changed)))
  return computed(() => height.value - shift.value)
}
