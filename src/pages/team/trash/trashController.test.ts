/*
 * Puts real records into the bin of one team and lets the controller restore or purge them, then
 * checks the counts, the words and what is left. `binned` adds and deletes records and loads the
 * list, `prepare` takes the chosen files, and `confirm` carries the action out. The team is
 * entered once for the whole file, so what one test leaves in the bin is still there for the next.
 * The first test expects an empty list at its end and therefore has to run before those that leave
 * files.
 */
import { beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { reactive } from 'vue'
import { jsonField, listOf, trimmedString } from '@/common/json'
import { changeRecord } from '@/common/records/recordWrites'
import { fetchWorkspaceList } from '@/common/records/workspaceLists'
import { apiRequest } from '@/common/request'
import { watchWrites } from '@/common/runningWrites'
import { purgeTeamTrashItem, restoreTeamTrashItem } from '@/common/team/teamApi'
import { selectSpace } from '@/common/team/teamSpaces'
import { selectTrashTexts } from '@/common/team/teamTrashTexts'
import { teamSession } from '@/store/workspaceSession'
import { addRecord } from '@/testing/addRecord'
import { loseAnswer } from '@/testing/loseAnswer'
import { enterOwnTeam } from '@/testing/ownTeam'
import { createTeamTrashController, freshTeamTrash } from './trashController'

const state = reactive(freshTeamTrash())
const changed = vi.fn<() => void>()
let isOnline = true
const controller = createTeamTrashController(state, {
  allowed: () => true,
  online: () => isOnline,
  changed,
})
const { load, filter, prepare, confirm, createFolder, reset } = controller

beforeAll(() => enterOwnTeam('Bin'))

beforeEach(() => {
  // The last test switches this off, and `binned` needs the network to show what it has deleted.
  isOnline = true
  changed.mockReset()
  reset()
})

async function binned(...titles: string[]) {
  const ids: string[] = []
  for (const title of titles) {
    const id = await addRecord(title)
    // Fails at once if the record didn't reach the bin, rather than later with a puzzling count.
    expect(await changeRecord(id, { action: 'delete' })).toMatchObject({ code: 200 })
    ids.push(id)
  }
  await load()
  return ids
}
const shown = () => state.items.map(({ id }) => id)
const readIds = listOf((file) => trimmedString(jsonField(file, 'public_id')))

async function idsIn(folderId: string | number) {
  const page = { page: 1, pageSize: 50 }
  const answer = await fetchWorkspaceList({
    resource: 'folderFiles',
    folderId: String(folderId),
    ...page,
  })
  return readIds(jsonField(answer.data, 'list'))
}

test('files whose answers are lost are restored, into a folder that is made for them', async () => {
  const [one = '', two = ''] = await binned('One', 'Two')
  // The file named twice counts once: the result below is 2 succeeded, not 3.
  expect(await prepare('restore', [one, two, one])).toBe(true)
  // The folders load after `prepare` has answered, so the test waits before it makes a new one.
  await vi.waitUntil(() => !state.folderLoading)
  expect(await createFolder(' Back ')).toBe(true)
  await vi.waitUntil(() => state.folders.length > 0)
  // The second file has no clear answer, so it counts as restored only once it has left the bin
  // and its record can be read.
  loseAnswer('POST', `trash/audio/${two}/restore`)
  const folderId = state.folders[0]?.id ?? ''
  expect(await confirm(folderId)).toMatchObject({ succeeded: 2, failed: 0, error: '' })
  expect(changed).toHaveBeenCalledOnce()
  expect(await idsIn(folderId)).toEqual(expect.arrayContaining([one, two]))
  expect(shown()).toEqual([])
})

test('one file that is refused stops none of the others', async () => {
  const ids = await binned('One', 'Two', 'Six')
  await prepare('restore', ids)
  await vi.waitUntil(() => !state.folderLoading)
  const url = `api/team/trash/audio/${ids[1]}`
  // Deletes the second file for good after it was chosen, so the run still asks for it. `failed`
  // starts at 3 and falls by one for each of the two others, while the refusal only leaves its
  // words.
  await apiRequest({
    url,
    method: 'DELETE',
    header: { Authorization: `Bearer ${teamSession.token}` },
  })
  const result = await confirm()
  expect(result).toMatchObject({ succeeded: 2, failed: 1 })
  expect(result?.words).not.toBe('')
})

test('a file that somebody restores meanwhile is not told to be deleted, and one that is gone is', async () => {
  const [one = '', two = '', lost = ''] = await binned('One', 'Two', 'Six')
  await prepare('purge', [one, two, lost])
  const restore = (id: string) => restoreTeamTrashItem(teamSession.token, id, 0)
  await restore(one)
  await purgeTeamTrashItem(teamSession.token, two)
  await restore(lost)
  // All three files end up without a clear answer and out of the bin, so their records decide.
  // `two` is gone and succeeds; `one` and `lost` can still be read, which makes 1 succeeded, 2
  // failed and the words about restoring.
  loseAnswer('DELETE', `trash/audio/${lost}`)
  const result = await confirm()
  const words = selectTrashTexts().restoredMeanwhile
  expect(result).toMatchObject({ succeeded: 1, failed: 2, error: '', words })
})

test('what is confirmed is done though the page closes, but not from another space', async () => {
  const { teamId } = teamSession
  const [id = ''] = await binned('One')
  await prepare('restore', [id])
  await vi.waitUntil(() => !state.folderLoading)
  const running = confirm()
  // Of many files it takes minutes, for which no list of records waits.
  expect(['bin', 'record'].map((what) => watchWrites(what).overlapped())).toEqual([true, false])
  // Closes the page in the middle of the run; the result and the one call of `changed` must come
  // all the same.
  reset()
  expect(await running).toMatchObject({ succeeded: 1 })
  expect(changed).toHaveBeenCalledOnce()

  const [other = ''] = await binned('Two')
  await prepare('purge', [other])
  const late = confirm()
  await selectSpace('')
  // Null rather than a result with failures, since the user has gone elsewhere. The file still
  // being in the bin afterwards shows that the purge didn't take place.
  expect(await late).toBeNull()
  await selectSpace(teamId)
  reset()
  await load()
  expect(shown()).toContain(other)
})

test('the bin is emptied whatever is shown of it, and its files go for good', async () => {
  await binned('Alpha', 'Beta')
  await filter('alpha', '')
  expect(state.items).toHaveLength(1)
  expect(await prepare('clear')).toBe(true)
  // The list shows only "Alpha", yet clearing takes in the files that the filter hides.
  expect(state.confirmation?.ids.length).toBeGreaterThan(1)
  expect(await confirm()).toMatchObject({ failed: 0 })
  await filter('', '')
  expect(state).toMatchObject({ items: [], pending: true })
})

test('what fails leaves the files, and nothing is done without a network', async () => {
  const [id = ''] = await binned('One')
  isOnline = false
  await load()
  // A failed load keeps the list that was read before, so the file can still be chosen.
  expect(state).toMatchObject({ error: 'offline', ready: true })
  expect(shown()).toContain(id)
  await prepare('purge', [id])
  // The network is checked before each file, so the run ends ahead of its first request and the
  // one file stays counted as failed.
  expect(await confirm()).toMatchObject({ succeeded: 0, failed: 1, error: 'offline' })
})
