import { pressLastPageBack } from '../appLife'
import { pressBackOnSurfaces } from '../backPress'
import { dropOpenings, entryRoute } from './opening'
import { pressBackOnPage } from './pageLife'
import { restartAt } from './pages'
import { changeStack, stack } from './stack'

/** The phone's back press. Answers whether a page closed. */
export function pressBack(isSwipe = false): boolean {
  const page = stack.pages.at(-1)
  if (!page || dropOpenings() || pressBackOnSurfaces()) return false
  if (isSwipe && page.meta.disableSwipeBack) return false
  if (pressBackOnPage(page)) return false

  if (stack.pages.length > 1) {
    // The browser has shown a swipe as it happened.
    changeStack((pages) => pages.slice(0, -1), !isSwipe)
    return true
  }
  const entry = entryRoute()
  if (page.meta.isQuit || !entry) pressLastPageBack()
  else void restartAt(entry.path)
  return false
}
