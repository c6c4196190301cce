/*
 * Opens the recording page from a folder page and checks where that leads: to a new page, back to
 * the open one, to the login or to a dialog. Login, recording status, local records and connection
 * are shared state that decides the way, so they are set again before each test, along with the
 * open pages.
 */
import { beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { readRecordingItem } from '@/common/types/recording'
import { openPage, openPages, restartAt } from '@/platform/pages/pages'
import { isConnected } from '@/platform/plugins/ts-networkInfo'
import { LocalListStore } from '@/store/listStore'
import { currentRecording, recordingStatus } from '@/store/recording/recordingState'
import { userInfo } from '@/store/userInfo'
import { pageOf, startPages } from '@/testing/pages'
import { loginRedirectUrl } from '../account/loginHost'
import { setAppLocale } from '../i18n'
import { openRecordingPage } from './recordingEntry'

// Keeps the real module but makes its functions replaceable, so that tests can set the answer of
// `isConnected`.
vi.mock('@/platform/plugins/ts-networkInfo', { spy: true })

/**
 * Pages are opened with a leading slash, while the `route` of an open page has none.
 */
const folderPage = '/pages/folder/detail'

beforeAll(() =>
  startPages([
    pageOf(folderPage, () => 'a folder', { isEntry: true }),
    pageOf('/pages/recording/index', () => 'recording'),
  ]),
)

beforeEach(async () => {
  setAppLocale('en-US')
  userInfo.isLogin = true
  recordingStatus.value = 'idle'
  LocalListStore.list = []
  vi.mocked(isConnected).mockReturnValue(true)
  await restartAt(folderPage)
})

const top = () => openPages().at(-1)

test('there is one recording page: reminders and shortcuts lead back to it until its recording is over', async () => {
  openRecordingPage()
  // Called again at once, before the first page has had time to open: still only one is added to
  // the folder page.
  openRecordingPage()
  await expect.poll(() => openPages()).toHaveLength(2)
  const first = top()
  await openPage(folderPage)
  openRecordingPage()
  // The recording page lay below a second folder page. That one is closed, and the same page
  // object is on top again.
  expect(top()).toBe(first)
  expect(openPages()).toHaveLength(2)

  await openPage(folderPage)
  // A page whose recording is over isn't used again. Of the three open pages two remain, with a
  // new recording page on top.
  currentRecording.value.stage = 'over'
  openRecordingPage()
  await expect.poll(() => top()?.route).toBe('pages/recording/index')
  expect(openPages()).toHaveLength(2)
  expect(top()).not.toBe(first)
})

test('a recording goes into its folder, also by way of the login', async () => {
  // The `&` has to survive the way through the query of the page.
  openRecordingPage('fld_1&2')
  await expect.poll(() => top()?.query).toEqual({ folder_public_id: 'fld_1&2' })

  await restartAt(folderPage)
  userInfo.isLogin = false
  openRecordingPage('fld_1')
  // The way back from the login leads to the folder page, where the id is called `folder_id`, not
  // `folder_public_id`.
  expect(loginRedirectUrl.value).toBe(`${folderPage}?folder_id=fld_1`)
  // What doesn't look like the id of a folder is left out of the address.
  openRecordingPage('something else')
  expect(loginRedirectUrl.value).toBe(folderPage)
  expect(top()?.route).toBe('pages/folder/detail')
})

test('whose login has ended while they record can go back to the recording', async () => {
  userInfo.isLogin = false
  // A recording underway outweighs the missing login; without one, the test above ends at the
  // login.
  recordingStatus.value = 'recording'
  openRecordingPage()
  await expect.poll(() => top()?.route).toBe('pages/recording/index')
})

function goOffline(records: number) {
  vi.mocked(isConnected).mockReturnValue(false)
  // Empty items will do, as only their number matters here.
  LocalListStore.list = Array.from({ length: records }, () => readRecordingItem({}))
}

// Two waiting records leave room for a third. With three, the page opens only because a recording
// is already running.
test.each([
  [2, 'idle'],
  [3, 'recording'],
] as const)('offline with %i records, while %s, it opens', async (records, status) => {
  goOffline(records)
  recordingStatus.value = status
  openRecordingPage()
  await expect.poll(() => top()?.route).toBe('pages/recording/index')
})

// The limit is the same with and without a login; only the advice in the dialog differs.
test.each([
  [true, 'upload the waiting ones'],
  [false, 'Please log in'],
])('offline, a fourth recording has to wait; signed in: %s', async (isLogin, way) => {
  userInfo.isLogin = isLogin
  goOffline(3)
  openRecordingPage()
  await expect.element(page.getByText(way)).toBeVisible()
  await page.getByRole('button', { name: 'Confirm' }).click()
  await expect.element(page.getByText(way)).not.toBeInTheDocument()
  // Confirming closes the dialog but doesn't open the recording page after all.
  expect(top()?.route).toBe('pages/folder/detail')
})
