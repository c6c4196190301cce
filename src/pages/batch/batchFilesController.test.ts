/*
 * Tests choosing many files and moving or deleting them together, against the real controller and
 * its requests. The controller reads folder and keyword through functions, so a test changes the
 * variables and calls restart to get another list. Records pass from the full list into a folder,
 * out of it and away, while some answers are lost on the way.
 */
import { beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { shallowReactive } from 'vue'
import { setAppLocale } from '@/common/i18n'
import { listOf } from '@/common/json'
import { createFolder } from '@/common/records/folderWrites'
import { isRecordBusy } from '@/common/records/recordStatus'
import { fetchAudioStatus } from '@/common/records/recordApi'
import { changeRecord } from '@/common/records/recordWrites'
import { reloadFolderList, folderListItems } from '@/store/folderList'
import { readAudioTaskStatus } from '@/common/types/records'
import { getUserInfo } from '@/store/userStore'
import { storedUserToken, workspaceBoot } from '@/store/workspaceSession'
import { addRecord } from '@/testing/addRecord'
import { loseAnswer } from '@/testing/loseAnswer'
import { signIn } from '@/testing/signIn'
import { createBatchFilesController, freshBatchFiles } from './batchFilesController'

const state = shallowReactive(freshBatchFiles())
const changed = vi.fn<(folder: number) => void>()
let folder = 0
let keyword = ''
const { restart, run, clear } = createBatchFilesController(state, {
  folder: () => folder,
  keyword: () => keyword,
  changed,
})
/**
 * Sorted, so that the tests do not depend on the order of the list.
 */
const titles = () => state.files.map(({ title }) => title).toSorted()

beforeAll(async () => {
  setAppLocale('en-US')
  await signIn()
  await getUserInfo()
  Object.assign(workspaceBoot, { token: storedUserToken(), status: 'ready' })
})
beforeEach(() => {
  clear()
  folder = 0
})

test('many files move into a folder, out of it and away, once each, whatever becomes of the answers', async () => {
  // The time in the keyword keeps records of other runs out of the list.
  keyword = `Plan ${Date.now()}`
  const names = ['A', 'B', 'C'].map((letter) => `${keyword} ${letter}`)
  const ids: string[] = []
  for (const name of names) ids.push(await addRecord(name))
  await createFolder('Plans', [])
  await reloadFolderList()
  const plans = folderListItems.value[0]?.id ?? 0
  await restart()
  expect(titles()).toEqual(names)
  // Nothing is chosen after a restart, so run gives up before it asks for anything.
  expect(await run('delete')).toBe(false)

  const batch = `api/folders/${plans}/files/batch`
  state.selected = ids
  // The answer to the next such request is to be lost; the move must count as done all the same,
  // and be done once.
  loseAnswer('POST', batch)
  expect(await run('add', plans)).toBe(true)
  expect(changed).toHaveBeenCalledWith(plans)
  expect(state.selected).toEqual([])

  folder = plans
  await restart()
  state.selected = ids.slice(0, 1)
  loseAnswer('POST', batch)
  // Without a folder number, run takes the folder that is shown.
  expect(await run('remove')).toBe(true)
  expect(titles()).toEqual(names.slice(1))

  state.selected = ids.slice(1)
  // New records are still being worked on, and those cannot be deleted.
  expect(await run('delete')).toBe(false)
  // The list goes on saying so.
  await vi.waitUntil(async () => {
    const { data } = await fetchAudioStatus(ids.slice(1))
    return listOf(readAudioTaskStatus)(data).every(({ list_status }) => list_status === 'success')
  })
  // The list still calls them busy although the service is done, so the next delete has to ask the
  // service instead of trusting the list.
  expect(state.files.every(isRecordBusy)).toBe(true)

  // Somebody else is faster with one of them.
  await changeRecord(ids[1] ?? '', { action: 'delete' })
  state.selected = ids.slice(1)
  loseAnswer('DELETE', 'api/audio-delete/batch')
  // One of the two is gone already, which must not make the batch fail.
  expect(await run('delete')).toBe(true)
  expect(titles()).toEqual([])
  folder = 0
  await restart()
  expect(titles()).toEqual(names.slice(0, 1))
})

test('a list with something else in it is not shown in part', async () => {
  const list = [{ public_id: 'aud_1' }, { public_id: 'fld_1' }]
  const answer = { code: 200, data: { list, pagination: { total: 2 } } }
  // One entry does not begin with "aud_", so the controller turns the code 200 into -1 and shows
  // no files at all.
  vi.spyOn(globalThis, 'fetch').mockResolvedValueOnce(new Response(JSON.stringify(answer)))
  await restart()
  expect(state).toMatchObject({ files: [], error: 'failed', loading: false })
})
