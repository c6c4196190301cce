import { watch, type Ref } from 'vue'
import { takeBackPress } from '../backPress'
import { isInFrontOfAll } from './behindSheets'
import { moveFocusTo } from './focus'

/** A menu that a page draws over itself has the focus and the back press for as long as it is there. */
export function useMenu(menu: Readonly<Ref<HTMLElement | null>>, close: () => void) {
  watch(menu, (element, _, onCleanup) => {
    if (!element) return
    element.tabIndex = -1
    const returnFocus = moveFocusTo(element)
    const releaseBackPress = takeBackPress(() => {
      const isInFront = isInFrontOfAll(element)
      if (isInFront) close()
      return isInFront
    })
    onCleanup(() => {
      returnFocus()
      releaseBackPress()
    })
  })
}
