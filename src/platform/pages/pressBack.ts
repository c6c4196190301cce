import { pressLastPageBack } from '../appLife'
import { pressBackOnSurfaces } from '../backPress'
import { isComposing } from '../keyboard'
import { dropOpenings, entryRoute } from './opening'
import { pressBackOnPage } from './pageLife'
import { restartAt } from './pages'
import { changeStack, stack } from './stack'

/** The phone's back press. */
export function pressBack(isSwipe = false) {
  const page = stack.pages.at(-1)
  if (!page || dropOpenings() || pressBackOnSurfaces()) return
  if (isSwipe && page.meta.disableSwipeBack) return
  if (pressBackOnPage(page)) return

  const entry = entryRoute()
  // The browser has shown a swipe as it happened.
  if (stack.pages.length > 1) changeStack((pages) => pages.slice(0, -1), !isSwipe)
  else if (page.meta.isQuit || !entry) pressLastPageBack()
  else void restartAt(entry.path)
}

/**
 * A keyboard has no back button. Escape is one, but for leaving the page: that would surprise. Nor does it
 * change the page around a field, or take the choice of an input method for a press.
 */
export function pressBackWithEscape() {
  document.addEventListener('keydown', (event) => {
    const isPress = event.key === 'Escape' && !event.repeat && !isComposing(event)
    if (!isPress || event.defaultPrevented || pressBackOnSurfaces()) return
    const page = stack.pages.at(-1)
    const isTyping = event.target instanceof HTMLElement && event.target.matches('input, textarea')
    if (page && !isTyping) pressBackOnPage(page)
  })
}
