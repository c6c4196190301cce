import type { LoadError } from '@/common/contentLoad'
import { fetchRecordDetail } from '@/common/detail/detailApi'
import { isUnclear, refusalWords } from '@/common/failureText'
import { readPages } from '@/common/readPages'
import type { ApiResponse } from '@/common/request'
import { sendInSpace } from '@/common/team/spaceWork'
import { fetchTeamTrash, purgeTeamTrashItem, restoreTeamTrashItem } from '@/common/team/teamApi'
import { teamRequests, type AskTeam } from '@/common/team/teamRequests'
import { selectTrashTexts } from '@/common/team/teamTrashTexts'
import { spaceIdentity } from '@/store/spaceIdentity'
import { effectiveAuthToken } from '@/store/workspaceSession'
import { readTrashPage } from './trashModel'

export type TrashAction = 'restore' | 'purge' | 'clear'

/** "unclear": nobody knows whether the service has done it. */
export type TrashError = LoadError | 'unclear'

/** What became of the files that the user wanted to have back or gone. */
export interface TrashResult {
  action: TrashAction
  succeeded: number
  failed: number
  /** What has ended the run early, or left its end unclear. */
  error: TrashError
  /** Of the service, about the last file that it refused. */
  words: string
}

interface Run {
  action: TrashAction
  ids: readonly string[]
  /** Where restored files go; 0 stands for no folder. */
  folderId: string | number
  online: () => boolean
  /** The file has left the list. */
  done: (id: string) => void
}

export const operationOf = (action: TrashAction) => (action === 'clear' ? 'clearTrash' : action)

/**
 * One file after the other, also when the page has closed. Null: nothing was done, and the user knows
 * why, or has gone to another space.
 */
export async function runInBin(run: Run): Promise<TrashResult | null> {
  const owner = spaceIdentity()
  const isHere = () => owner === spaceIdentity()
  let result: TrashResult | null = null
  const send = async (): Promise<ApiResponse> => {
    result = await runAll(run, isHere)
    return { code: result.error === 'forbidden' ? 403 : 200, message: '', data: null }
  }
  // It may take minutes: only the bin itself waits for it, and no other list of records.
  await sendInSpace(operationOf(run.action), send, { name: 'bin:run' })
  return isHere() ? result : null
}

async function runAll(
  { action, ids, folderId, online, done }: Run,
  isHere: () => boolean,
): Promise<TrashResult> {
  const result: TrashResult = { action, succeeded: 0, failed: ids.length, error: '', words: '' }
  const isRestoring = action === 'restore'
  /** Their answer was lost, or they have left the bin meanwhile: restored, or deleted for good. */
  const unclear: string[] = []

  function succeed(id: string) {
    result.succeeded++
    result.failed--
    done(id)
  }

  for (const id of ids) {
    if (!online()) result.error = 'offline'
    if (result.error || !isHere()) break
    const token = effectiveAuthToken()
    const answer = await (isRestoring
      ? restoreTeamTrashItem(token, id, folderId)
      : purgeTeamTrashItem(token, id))
    if (answer.code === 200) succeed(id)
    else if (isUnclear(answer) || (answer.code === 404 && !isRestoring)) unclear.push(id)
    else if (answer.code === 401) result.error = 'login'
    else if (answer.code === 403) result.error = 'forbidden'
    else result.words = refusalWords(answer)
  }
  if (!unclear.length || !isHere()) return result

  const left = await idsLeft(action, online)
  if (!left) result.error ||= 'unclear'
  for (const id of unclear.filter((one) => left && !left.has(one))) {
    const { code } = await fetchRecordDetail(id, false)
    if (code === (isRestoring ? 200 : 404)) succeed(id)
    else if (code === 200) result.words = selectTrashTexts().restoredMeanwhile
    else if (code !== 404) result.error ||= 'unclear'
  }
  return result
}

/** Those that the action hasn't reached. Null when that can't be read. */
async function idsLeft(action: TrashAction, online: () => boolean): Promise<Set<string> | null> {
  try {
    const { items, purging } = await loadWholeBin(teamRequests({ online }))
    const ids = items.map(({ id }) => id)
    return new Set(action === 'restore' ? [...ids, ...purging] : ids)
  } catch {
    return null
  }
}

/** Whatever the page shows of it. */
export async function loadWholeBin(ask: AskTeam) {
  const { pages } = await readPages(async (page) =>
    readTrashPage(await ask((token) => fetchTeamTrash(token, page)), page),
  )
  return {
    items: pages.flatMap(({ items }) => items),
    purging: pages.flatMap(({ purging }) => purging),
  }
}
