import { noReason } from '../request'
import { areReceivedShares, removeReceivedShares } from './shareApi'

export interface ReceivedShareRemoverHost {
  /** Changes with the user or the space. */
  identity: () => unknown
  loggedIn: () => boolean
  online: () => boolean
  /** What the user reads when the service says nothing. */
  failureText: () => string
  notify: (text: string) => void
  /** Hears which shares are gone. */
  changed: (ids: string[]) => void
}

/** Takes records that others shared out of the user's list, one request at a time. */
export function createReceivedShareRemover(host: ReceivedShareRemoverHost) {
  let generation = 0
  let isBusy = false

  /** Whether they are gone; the user has been told when they aren't. */
  async function remove(ids: string[]): Promise<boolean> {
    if (isBusy || !areReceivedShares(ids)) return false
    if (!host.loggedIn() || !host.online()) {
      host.notify(host.failureText())
      return false
    }
    const started = generation
    const identity = host.identity()
    const isCurrent = () =>
      started === generation && identity === host.identity() && host.loggedIn()

    isBusy = true
    const { code, message } = await removeReceivedShares(ids)
    if (!isCurrent()) return false
    isBusy = false
    if (code === 200) host.changed(ids)
    else host.notify((code > 0 && message !== noReason && message) || host.failureText())
    return code === 200
  }

  return {
    remove,
    /** The answer to a removal that still runs changes nothing. */
    invalidate() {
      generation++
      isBusy = false
    },
  }
}
