import { writeFailure } from '../failureText'
import { translate } from '../i18n'
import { notWritten, sendThoseLeft, stillListed, written } from '../lookup'
import { fetchWorkspaceList } from '../records/workspaceLists'
import { sendInSpace } from '../team/spaceWork'
import { showAppWait } from '../toast'
import { areReceivedShares, removeReceivedShares } from './shareApi'

export interface ReceivedShareRemoverHost {
  /** Changes with the user or the space. */
  identity: () => unknown
  loggedIn: () => boolean
  online: () => boolean
  notify: (text: string) => void
  /** Hears which shares are gone. */
  changed: (ids: string[]) => void
}

/** Takes records that others shared out of the user's list. */
export function createReceivedShareRemover(host: ReceivedShareRemoverHost) {
  let generation = 0

  /** Whether they are gone; the user has been told when they aren't. */
  async function remove(ids: string[]): Promise<boolean> {
    if (!areReceivedShares(ids)) return false
    const failed = translate('components.convert.removeFailed')
    if (!host.loggedIn() || !host.online()) {
      host.notify(host.online() ? failed : translate('menu.checkNetworkText'))
      return false
    }
    const started = generation
    const identity = host.identity()
    const findLeft = () => stillListed(fetchShares, ids, ({ public_id }) => public_id)
    const removal = sendInSpace(
      'edit',
      (isHere) => sendThoseLeft(ids, removeReceivedShares, findLeft, isHere),
      {
        name: `share:${ids.join()}`,
        async find() {
          const left = await findLeft()
          return left && (left.length ? notWritten : written())
        },
      },
    )
    const answer = await showAppWait(removal)
    if (answer && answer.code !== 200) host.notify(writeFailure(answer, failed))
    const isCurrent = started === generation && identity === host.identity() && host.loggedIn()
    if (answer?.code !== 200 || !isCurrent) return false
    host.changed(ids)
    return true
  }

  return {
    remove,
    /** Its list is no longer shown: the answer to a removal that still runs changes nothing there. */
    invalidate() {
      generation++
    },
  }
}

const fetchShares = (page: number, pageSize: number) =>
  fetchWorkspaceList({ resource: 'shared', page, pageSize })
