/*
 * Tests the folder's store with a mocked `apiRequest`, so that both its list and the requests it
 * sends can be checked. `answers` holds what the service replies and `sent` records each request
 * in order. One store and one state serve all tests, which is why everything is reset before each.
 * Most tests start with `fill`, which loads a first page and then forgets the requests made for
 * it.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { setAppLocale, translate } from '@/common/i18n'
import { apiRequest, type ApiRequestOptions, type ApiResponse } from '@/common/request'
import { freshRecordPages } from '@/common/records/recordPages'
import { noteDeletedRecords, noteRecordChange } from '@/store/cloudRecords/recordChanges'
import { userInfo } from '@/store/userInfo'
import { createFolderFilesStore } from './folderFilesStore'

vi.mock('@/common/request', { spy: true })

/**
 * The store reads these through functions at each call, so a change here takes effect at once.
 */
const place = { identity: 'lena', folderId: 'fld_1' }
const state = freshRecordPages()
const store = createFolderFilesStore(state, {
  identity: () => place.identity,
  folderId: () => place.folderId,
})

/** By the start of method and address; tests put their own answers in. */
const answers = new Map<string, ApiResponse>()
const sent: string[] = []
const answer = (data: unknown, code = 200, message = ''): ApiResponse => ({ code, message, data })
const files = (...list: object[]) => answer({ list, pagination: { total: list.length } })

beforeEach(() => {
  Object.assign(place, { identity: 'lena', folderId: 'fld_1' })
  Object.assign(userInfo, { isLogin: true })
  store.clear()
  answers.clear()
  sent.length = 0
  vi.mocked(apiRequest).mockImplementation(async ({ method, url }: ApiRequestOptions) => {
    sent.push(`${method} ${url}`)
    // The first entry whose key begins the request wins, so `PUT` alone answers every such
    // request, and a key without a query matches any query. Unknown requests succeed with null as
    // their data.
    const known = [...answers].find(([start]) => `${method} ${url}`.startsWith(start))
    return known?.[1] ?? answer(null)
  })
})

async function fill(...list: object[]) {
  answers.set('GET api/folders/fld_1/files', files(...list))
  await store.load()
  sent.length = 0
}

test('a file without an id is listed, but neither managed nor followed', async () => {
  await fill({ public_id: 'aud_1' }, { file_name: 'lost.mp3', list_status: 'processing' })
  expect(state.files).toMatchObject([
    { id: 'aud_1', folderId: 'fld_1', canManage: true },
    { id: 'unavailable:1:1', title: 'lost.mp3', canManage: false, detailId: '' },
  ])
  // The second file is being processed, but its made-up id means nothing to the service, so no
  // request goes out.
  await store.pollProcessing()
  expect(sent).toEqual([])
})

test('shows what was done to its files here and elsewhere', async () => {
  await fill(...['a', 'b', 'c', 'd'].map((name) => ({ public_id: `aud_${name}`, is_read: 0 })))
  noteRecordChange('aud_a', { title: 'Plans' })
  noteRecordChange('aud_a', { unread: false })
  // Of the four files only the first stays: adding it to the folder it is in changes nothing,
  // while the others were moved elsewhere, taken out or deleted.
  store.applyMutation('aud_a', { action: 'folder', folderId: 'fld_1' })
  store.applyMutation('aud_b', { action: 'folder', folderId: 'fld_2' })
  store.applyMutation('aud_c', { action: 'folder', folderId: 'fld_1', remove: true })
  noteDeletedRecords(['aud_d'])
  expect(state).toMatchObject({ files: [{ id: 'aud_a', title: 'Plans', unread: false }], total: 1 })
})

test('follows what the service works on', async () => {
  await fill({ public_id: 'aud_1', list_status: 'processing', ai_title: 'Old' })
  const status = { public_id: 'aud_1', list_status: 'success', ai_title: 'New' }
  // The answer also holds a record that isn't listed and a null, and neither may disturb the list.
  answers.set('GET api/audio-status', answer([status, { public_id: 'aud_2' }, null]))
  // Two calls at once share one request. The third call finds nothing in progress and sends none,
  // so one request is recorded in all.
  await Promise.all([store.pollProcessing(), store.pollProcessing()])
  expect(state.files).toMatchObject([{ taskStatus: 'success', title: 'New', taskPhase: '' }])
  await store.pollProcessing()
  expect(sent).toEqual(['GET api/audio-status'])
})

// A list without its total doesn't prove that the folder is empty, so it is answered with 422 and
// not deleted.
test.each([
  ['holds files', files({ public_id: 'aud_1' }), 409],
  ["can't be read", answer({ list: [] }), 422],
  ['is refused', answer(null, 403), 403],
])('a folder that %s is not deleted', async (_, page, code) => {
  answers.set('GET api/folders/fld_1/files', page)
  expect(await store.deleteFolder()).toMatchObject({ code })
  expect(sent).toEqual(['GET api/folders/fld_1/files'])
})

test('an empty folder is deleted', async () => {
  answers.set('GET api/folders/fld_1/files', files())
  expect(await store.deleteFolder()).toMatchObject({ code: 200 })
  expect(sent.at(-1)).toBe('DELETE api/folders/fld_1')
})

// The service's own words come first, then a general text. This table is built before any test
// sets the locale, so the last row names its language itself.
test.each([
  [answer(null, 400, 'Too long'), 'Too long'],
  [answer(null, 400), 'Could not rename the folder. Try again.'],
  [answer(null, -5, 'request:fail'), translate('menu.unclear', {}, 'en-US')],
])('of a name that the service answers with %j, the user hears "%s"', async (given, message) => {
  setAppLocale('en-US')
  answers.set('PUT', given)
  expect(await store.renameFolder('Plans')).toMatchObject({ message })
})

test('files are in a folder of its new name', async () => {
  await fill({ public_id: 'aud_1', folder: { public_id: 'fld_1', name: 'Ideas' } })
  await store.renameFolder('Plans')
  expect(state.files).toMatchObject([{ folderName: 'Plans' }])
})

test('of several deletions, the first that fails is the last', async () => {
  // The third record is never asked for, because the second one failed.
  answers.set('DELETE api/audio-delete/aud_2', answer(null, 409, 'No'))
  expect(await store.deleteFiles(['aud_1', 'aud_2', 'aud_3'])).toMatchObject({ message: 'No' })
  expect(sent).toEqual(['DELETE api/audio-delete/aud_1', 'DELETE api/audio-delete/aud_2'])
  // One blank id turns the whole list down before anything is sent, so the count of requests stays
  // at two.
  expect(await store.removeFiles(['aud_1', ' '])).toMatchObject({ code: -1 })
  expect(sent).toHaveLength(2)
})
