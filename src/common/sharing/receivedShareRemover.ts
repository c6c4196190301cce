import { writeFailure } from '../failureText'
import { jsonField, listOf, trimmedString } from '../json'
import { lookUp } from '../lookup'
import { fetchWorkspaceList } from '../records/workspaceLists'
import type { ApiResponse } from '../request'
import { sendInSpace } from '../team/spaceWork'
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

/** Takes records that others shared out of the user's list. */
export function createReceivedShareRemover(host: ReceivedShareRemoverHost) {
  let generation = 0

  /** Whether they are gone; the user has been told when they aren't. */
  async function remove(ids: string[]): Promise<boolean> {
    if (!areReceivedShares(ids)) return false
    if (!host.loggedIn() || !host.online()) {
      host.notify(host.failureText())
      return false
    }
    const started = generation
    const identity = host.identity()
    const answer = await sendInSpace('edit', (isHere) => removeAll(ids, isHere), {
      name: `share:${ids.join()}`,
      find: lookUp(fetchReceivedShares, (data) => !idsAmong(ids, data).length),
    })
    if (answer && answer.code !== 200) host.notify(writeFailure(answer, host.failureText()))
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

/** Of several, some may be gone already: then the service refuses all, and the others go alone. */
async function removeAll(ids: string[], isHere: () => boolean): Promise<ApiResponse> {
  const answer = await removeReceivedShares(ids)
  const list = answer.code === 404 ? await fetchReceivedShares() : answer
  if (answer.code !== 404 || list.code !== 200 || !isHere()) return answer
  const left = idsAmong(ids, list.data)
  return left.length ? removeReceivedShares(left) : list
}

/** The whole list, page after page. */
async function fetchReceivedShares(): Promise<ApiResponse> {
  const ids: string[] = []
  for (let page = 1; ; page++) {
    const answer = await fetchWorkspaceList({ resource: 'shared', page, pageSize: 100 })
    const found = readIds(jsonField(answer.data, 'list'))
    ids.push(...found)
    if (answer.code !== 200 || !found.length) return { ...answer, data: ids }
  }
}

const readIds = listOf((entry) => trimmedString(jsonField(entry, 'public_id')) || null)

const idsAmong = (ids: string[], found: unknown) =>
  ids.filter((id) => Array.isArray(found) && found.includes(id))
