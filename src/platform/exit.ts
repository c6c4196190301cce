import { leaveFor } from './pages/historyMirror'
import { systemLocale } from './systemTexts'

/**
 * Ends the app at once. Leaving the document ends every timer, transfer and open file. The page that
 * follows goes back to where the user came from, or offers to open the app again.
 */
export function exitApp() {
  leaveFor(`/static/closed.html#${systemLocale()}`)
}
