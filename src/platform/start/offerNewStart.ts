import { startFailed } from './startNotes'
import { openStartScreen } from './startScreen'

/** For a start that cannot go on. */
export async function offerNewStart() {
  await openStartScreen().show(startFailed)
  location.reload()
}
