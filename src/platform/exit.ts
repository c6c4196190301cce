import { closedPage } from './closedPage'
import { leaveFor } from './pages/historyMirror'

/** Ends the app at once. Leaving the document ends every timer, transfer and open file. */
export function exitApp() {
  leaveFor(closedPage)
}
