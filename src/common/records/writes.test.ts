/*
 * Runs folder and record writes in a signed-in session and checks that a write whose answer gets
 * lost still reports success and has its effect. A step arms the loss for one method and path,
 * makes the call, then reads the lists afresh to see what was really done. The session is set up
 * once for the whole run, and within a test later steps build on what earlier ones left behind, so
 * their order matters. The last test follows a deletion through to the calendar reminders.
 */
import { beforeAll, expect, test, vi } from 'vitest'
import {
  calendarReminderIds,
  reminderSource,
  setTodoReminder,
} from '@/common/todos/calendarReminders'
import { setAppLocale } from '@/common/i18n'
import { openPermissions } from '@/platform/permissions'
import { getUserInfo } from '@/store/userStore'
import { storedUserToken, workspaceBoot } from '@/store/workspaceSession'
import { addRecord } from '@/testing/addRecord'
import { loseAnswer } from '@/testing/loseAnswer'
import { signIn } from '@/testing/signIn'
import { userDecides } from '@/testing/userDecides'
import { coerceObject, jsonField } from '../json'
import { apiRequest } from '../request'
import { createFolder, deleteFolder, renameFolder } from './folderWrites'
import type { FileActionRequest } from './recordActionApi'
import { changeRecord, moveRecords } from './recordWrites'

// The order counts: the token copied into the workspace state is the one that signing in has
// stored.
beforeAll(async () => {
  setAppLocale('en-US')
  await signIn()
  await getUserInfo()
  Object.assign(workspaceBoot, { token: storedUserToken(), status: 'ready' })
})

/**
 * Reads one page of at most 100 entries. Data without a list counts as an empty one.
 */
async function list(url: string) {
  const { data } = await apiRequest({ url, method: 'GET', data: { page: 1, page_size: 100 } })
  const entries = jsonField(data, 'list')
  return Array.isArray(entries) ? entries.map(coerceObject) : []
}
/**
 * A missing entry gives the text "undefined", which matches no real id.
 */
const idOf = (entry: Record<string, unknown> | undefined) => String(entry?.public_id)
const folderIds = async (name: string) =>
  (await list('api/folders')).filter((folder) => folder.name === name).map(idOf)

test('whatever is done to a folder without an answer is done once', async () => {
  loseAnswer('POST', 'api/folders')
  // The second argument holds the ids already known under that name. Here it is empty, so the
  // folder found afterwards must be the new one.
  const made = await createFolder('Plans', await folderIds('Plans'))
  const [id = ''] = await folderIds('Plans')
  expect(made).toMatchObject({ code: 200, data: { public_id: id } })
  // With the first folder listed as known, the same name makes a second folder, hence the length
  // of 2 below.
  expect(await createFolder('Plans', [id])).toMatchObject({ code: 200 })
  expect(await folderIds('Plans')).toHaveLength(2)

  loseAnswer('PUT', `api/folders/${id}/rename`)
  expect(await renameFolder(id, 'Ideas')).toMatchObject({ code: 200 })
  loseAnswer('DELETE', `api/folders/${id}`)
  expect(await deleteFolder(id)).toMatchObject({ code: 200 })
  expect(await folderIds('Ideas')).toEqual([])

  // Deleting what is already gone counts as success, unlike the rename further down, which gets a
  // 404.
  expect(await deleteFolder(id)).toMatchObject({ code: 200 })

  // An old one of that name, which the screen hasn't loaded yet, is not the new one.
  await createFolder('Travel', await folderIds('Plans'))
  const known = await folderIds('Travel')
  // Only the next fetch is rejected; later ones get through. The second "Plans" folder from above
  // still exists but is absent from the known ids, which hold "Travel" alone. Taking it for the
  // result would turn the expected 400 into a false success.
  const unsent = vi.spyOn(globalThis, 'fetch').mockRejectedValueOnce(new TypeError('no network'))
  expect(await createFolder('Plans', known)).toMatchObject({ code: 400 })
  unsent.mockRestore()

  const message = 'This folder has been deleted'
  expect(await renameFolder(id, 'Notes')).toMatchObject({ code: 404, message })
  expect(await moveRecords(id, 'add', [await addRecord('Talk')])).toMatchObject({
    code: 404,
    message,
  })
})

test('whatever is done to a record without an answer is done', async () => {
  await createFolder('Talks', [])
  const [folderId = ''] = await folderIds('Talks')
  const [id, other, third] = [
    await addRecord('One'),
    await addRecord('Two'),
    await addRecord('Six'),
  ]
  // Loses the answer to one change, expects success all the same, and returns the record as the
  // list now shows it, or undefined once it has left the list.
  const change = async (request: FileActionRequest, method: string, path: string) => {
    loseAnswer(method, path)
    expect(await changeRecord(id, request)).toMatchObject({ code: 200 })
    return (await list('api/audio-list')).find((entry) => idOf(entry) === id)
  }
  const batch = `api/folders/${folderId}/files/batch`
  const isNamed = await change({ action: 'rename', title: 'Tea' }, 'PUT', `api/audio-update/${id}`)
  expect(isNamed).toMatchObject({ ai_title: 'Tea' })
  const liked = await change({ action: 'collect', collect: true }, 'POST', 'api/audio/collect')
  expect(liked).toMatchObject({ is_collect: true })
  expect(await change({ action: 'folder', folderId }, 'POST', batch)).toMatchObject({
    folder: { public_id: folderId },
  })

  // Of several, one was deleted by somebody else.
  await moveRecords(folderId, 'add', [other, third])
  expect(await change({ action: 'delete' }, 'DELETE', `api/audio-delete/${id}`)).toBeUndefined()
  // The deleted record is among the three, yet the call succeeds and the other two leave the
  // folder.
  expect(await moveRecords(folderId, 'remove', [id, other, third])).toMatchObject({ code: 200 })
  expect(await list(`api/folders/${folderId}/files`)).toEqual([])

  // A repeated deletion succeeds, while a rename of the same record has nothing to act on and
  // reports why.
  expect(await changeRecord(id, { action: 'delete' })).toMatchObject({ code: 200 })
  const message = 'This file has been deleted'
  expect(await changeRecord(id, { action: 'rename', title: 'Cup' })).toMatchObject({ message })
})

test('the reminders of a recording go with it', async () => {
  // Permission comes first, as the reminders below are set on the assumption that it was granted.
  await userDecides('notifications', 'granted')
  await openPermissions()
  const [id, other] = [await addRecord('Call'), await addRecord('Talk')]
  const deadline = '2030-03-05 09:00:00'
  for (const record of [id, other]) {
    const todo = { id: `of ${record}`, title: 'Call', deadline, status: 'in_progress' } as const
    await setTodoReminder(null, todo, reminderSource(record), true, () => {})
  }
  await changeRecord(id, { action: 'delete' })
  // Polled because the reminder may disappear only after the deletion has resolved. The other
  // record's reminder must survive.
  await expect.poll(() => calendarReminderIds.value).toEqual([`of ${other}`])
})
