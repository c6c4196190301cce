/*
 * Drives the real recording page in a browser, above a plain home page, and checks the store, the
 * list of records and the files along with what the page shows. All tests share one signed-in
 * session and one recording state, so each begins after a cleanup and finds its way back to the
 * home page before it ends. Time is real here: steps that take a moment are polled for, and what
 * must not happen is given time to happen. A test that follows a recording past its end keeps the
 * record itself, since the current one changes with the next recording.
 */
import { beforeAll, beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { h } from 'vue'
import { hostFor } from '@/common/hosts'
import { setAppLocale } from '@/common/i18n'
import { AudioPermission } from '@/common/permissions/permissions'
import { fileExists, fileSize, writeFile } from '@/platform/files/files'
import { closePages, isTopPage, openPage, openPages } from '@/platform/pages/pages'
import { hidePages, showPages } from '@/platform/pages/stack'
import { openPermissions } from '@/platform/permissions'
import { isConnected } from '@/platform/plugins/ts-networkInfo'
import { RecordManager } from '@/platform/plugins/ts-record'
import { sleep } from '@/platform/sleep'
import { writeStorage } from '@/platform/storage'
import { writeAccountConfigCache } from '@/store/accountConfig'
import { LocalListStore, savingRecordIds } from '@/store/listStore'
import { quickOverview } from '@/store/recording/quickOverview'
import { cleanupRecording } from '@/store/recording/recordingEnd'
import {
  attachPoints,
  recordId,
  recordingEnding,
  recordingStatus,
  recordTime,
  sessionId,
} from '@/store/recording/recordingState'
import { userInfo } from '@/store/userInfo'
import { getUserInfo } from '@/store/userStore'
import { beginWorkspaceBoot, workspaceBoot } from '@/store/workspaceSession'
import { pageOf, startPages } from '@/testing/pages'
import { signIn } from '@/testing/signIn'
import Recording from './index.vue'
import { addPictures } from './recordingPictures'

// With spy, the module keeps its real functions but they can be mocked one by one, which goOffline
// needs.
vi.mock('@/platform/plugins/ts-networkInfo', { spy: true })

const home = { render: () => h('p', 'Home') }

beforeAll(async () => {
  setAppLocale('en-US')
  await signIn()
  await getUserInfo()
  beginWorkspaceBoot(userInfo.user_id)
  workspaceBoot.status = 'ready'
  await openPermissions()
  // No dialog about the storage covers the page.
  writeStorage('storageMayBeCleared', true)
  await startPages([
    pageOf('/pages/index/index', home, { isEntry: true }),
    pageOf('/pages/recording/index', Recording),
  ])
})

/** A test that failed may have left a recording behind. */
beforeEach(() => {
  // A page that opens takes up no running recording while this is true, so a leftover would change
  // what the next test sees.
  recordingEnding.value = false
  cleanupRecording('cancel_delete')
  // One test expects exactly one id in here and later none, so an id left over would break it.
  savingRecordIds.clear()
})

/** A page that closes is still there for a moment. */
const button = (name: string) => page.getByRole('button', { name, exact: true }).last()
/**
 * Looks the record up anew at each call: undefined until the record is there, and another one as
 * soon as the next recording has its id.
 */
const currentRecord = () => LocalListStore.list.find(({ id }) => id === recordId.value)

/**
 * Waits for both, the state and the record: the record comes a moment after the sound, and tests
 * read currentRecord() right after this.
 */
async function startRecording() {
  await openPage('/pages/recording/index')
  await expect.poll(() => recordingStatus.value).toBe('recording')
  await expect.poll(() => currentRecord()?.status).toBe('recording')
}

/** A recording is saved in a moment: on a busy machine, it is over when a tap of the browser's returns. */
async function leaveWhileSaving() {
  // dispatchEvent runs the click handlers before it returns, so the next line sees the flag before
  // a save can be over.
  button('Done')
    .element()
    .dispatchEvent(new MouseEvent('click', { bubbles: true }))
  expect(recordingEnding.value).toBe(true)
  await closePages()
}

test('one recording runs, also without its page, and ends under the name that the user typed', async () => {
  await startRecording()
  const { id } = currentRecord() ?? {}
  const title = page.getByRole('textbox', { name: 'Enter title' })
  await title.fill('a'.repeat(210))
  // The counter goes on past the limit: 210 characters typed, 200 allowed.
  await expect.element(page.getByText('210/200')).toBeVisible()
  await title.fill('Harbour tour')
  await closePages()
  await expect.poll(() => recordTime.value).toBeGreaterThan(1)

  // The new page finds a session that is ready and takes it up instead of preparing another, so
  // the id below is still the first one.
  await openPage('/pages/recording/index')
  // A tap never does nothing: the button waits for the recorder.
  for (const next of ['Pause recording', 'Resume recording', 'Pause recording']) {
    await button(next).click()
  }
  // Pause, resume, pause ends in paused. A tap that did nothing would leave the button for the
  // next round missing.
  await expect.poll(() => recordingStatus.value).toBe('paused')
  await button('Resume recording').click()
  await expect.poll(() => recordingStatus.value).toBe('recording')
  expect(recordId.value).toBe(id)
  const record = currentRecord()
  expect(record?.name).toBe('Harbour tour')

  await button('Done').click()
  // Asks the record that was kept before the tap, not the current one.
  await expect.poll(() => record?.status).not.toBe('recording')
  expect(Number(record?.duration)).toBeGreaterThan(1)
  // Gives "" while there is no text and true only when there is some and no more is coming, so
  // toBe(true) waits for both.
  await expect.poll(() => quickOverview.text && !quickOverview.isGenerating).toBe(true)
  await button('Complete recording').click()
  await expect.poll(() => isTopPage('pages/index/index')).toBe(true)
})

test('a title counts while it is typed: the app may end before its user has left the field', async () => {
  await startRecording()
  const record = currentRecord()
  const { name } = record ?? {}
  const title = page.getByRole('textbox', { name: 'Enter title' }).last()
  await title.fill('Harbour')
  expect(record?.name).toBe('Harbour')
  // A title of blanks counts as none: the record gets back the name it had before anything was
  // typed.
  await title.fill(' ')
  expect(record?.name).toBe(name)
  await button('Cancel').click()
  await button('Discard').click()
  await expect.poll(() => isTopPage('pages/index/index')).toBe(true)
})

test('who opens the page again while a recording is being saved gets a new one', async () => {
  writeAccountConfigCache({ generate_overview_enabled: false })
  await startRecording()
  const saved = currentRecord()
  await expect.poll(() => recordTime.value).toBeGreaterThan(0)
  await leaveWhileSaving()
  await startRecording()
  expect(saved?.status).not.toBe('recording')
  // Compares identity: the second recording has a record of its own.
  expect(currentRecord()).not.toBe(saved)
  // Home and one recording page: the one that was closed while saving is gone.
  expect(openPages()).toHaveLength(2)
  await button('Cancel').click()
  await page.getByRole('button', { name: 'Discard' }).click()
  await expect.poll(() => isTopPage('pages/index/index')).toBe(true)
})

test('a recording that the user throws away leaves nothing behind', async () => {
  await startRecording()
  const { id, origin_path = '' } = currentRecord() ?? {}
  // Without sound in the file first, the check below that it is gone would also pass for a file
  // that was never written.
  await expect.poll(() => fileSize(origin_path)).toBeGreaterThan(0)

  await button('Cancel').click()
  await page.getByRole('button', { name: 'Discard' }).click()
  await expect.poll(() => isTopPage('pages/index/index')).toBe(true)
  await expect.poll(() => fileExists(origin_path)).toBe(false)
  expect(LocalListStore.list.some((record) => record.id === id)).toBe(false)
  expect(recordingStatus.value).toBe('idle')
})

/** What is recorded stays on the phone. */
function goOffline() {
  vi.mocked(isConnected).mockReturnValue(false)
  // Registered together with the mock, so a test that fails halfway doesn't leave the later ones
  // offline.
  onTestFinished(() => void vi.mocked(isConnected).mockReset())
}

test('a page that opens above the recording takes the question about it away', async () => {
  await startRecording()
  await button('Cancel').click()
  await expect.element(button('Discard')).toBeVisible()
  await openPage('/pages/index/index')
  await expect.element(button('Discard')).not.toBeInTheDocument()
  // Only the question went away; nobody has answered it, so the recording runs on.
  expect(recordingStatus.value).toBe('recording')
  await closePages()
  await button('Cancel').click()
  await button('Discard').click()
  await expect.poll(() => isTopPage('pages/index/index')).toBe(true)
})

test('who sees no new words learns that the sound is safe', async () => {
  // Only the two leading letters are replaced, so ws becomes http and wss becomes https.
  const trouble = (kind: string) =>
    fetch(`${hostFor('asr').replace(/^ws/, 'http')}/trouble`, { method: 'POST', body: kind })
  onTestFinished(async () => void (await trouble('none')))
  await trouble('refuse')
  await startRecording()
  // useMissingWords says "unheard" once recordTime is 5 s past the last second with a connection.
  // After reconnecting, the next second brings the difference back to 0 and the notice goes.
  await expect.element(page.getByText('audio is still being saved')).toBeVisible()
  await trouble('none')
  await expect.element(page.getByText('audio is still being saved')).not.toBeInTheDocument()
  await button('Cancel').click()
  await button('Discard').click()
  await expect.poll(() => isTopPage('pages/index/index')).toBe(true)
})

test('who swipes to the questions is not told first that they are refused', async () => {
  await startRecording()
  await expect.poll(() => sessionId.value).not.toBe('')
  // Asks for presence, not visibility: the questions are in the document before anyone swipes to
  // them, and so would a refusal be.
  await expect.element(page.getByText('Loading…')).toBeInTheDocument()
  await expect.element(page.getByText('Access denied')).not.toBeInTheDocument()
  await page.getByRole('tab', { name: 'Ask AI' }).click()
  await expect.element(page.getByText('Ask, summarize, or search')).toBeVisible()

  await page.getByRole('tab', { name: 'Transcript' }).click()
  await button('Cancel').click()
  await button('Discard').click()
  await expect.poll(() => isTopPage('pages/index/index')).toBe(true)
})

test('pictures that were chosen right before the end come into their recording, not into the next', async () => {
  goOffline()
  await Promise.all(['a', 'b'].map((name) => writeFile(`/cache/${name}.png`, name)))
  await startRecording()
  const record = currentRecord()
  await addPictures(['/cache/a.png'])
  // The recording has a copy of its own.
  expect(fileExists('/cache/a.png')).toBe(false)
  let becomeSmall = (_paths: string[]) => {}
  // The promise hands out its resolver at once, and addPictures notes the recording and adds
  // itself to newPictures before it first waits. So the recording that ends below already knows of
  // a picture whose path isn't there yet.
  void addPictures(new Promise((resolve) => (becomeSmall = resolve)))
  await leaveWhileSaving()

  // The next recording doesn't wait for them, but the upload does.
  await startRecording()
  // [{}] matches a list of exactly one picture, whatever its fields: a.png is in, b.png still
  // awaited.
  expect(record).toMatchObject({ status: 'waiting', attach: [{}] })
  expect([...savingRecordIds]).toEqual([record?.id])
  becomeSmall(['/cache/b.png'])
  await expect.poll(() => savingRecordIds.size).toBe(0)
  // The late picture goes to the recording that was current when addPictures was called, though
  // another runs by now.
  expect(record?.attach).toHaveLength(2)
  expect(currentRecord()?.attach).toEqual([])
  await button('Done').click()
  await expect.poll(() => isTopPage('pages/index/index')).toBe(true)
})

test('of more pictures than a recording takes, the first come along, and the user reads so', async () => {
  goOffline()
  const paths = ['a', 'b', 'c', 'd'].map((name) => `/cache/${name}.png`)
  await Promise.all(paths.map((path) => writeFile(path, path)))
  await startRecording()
  // 28 are there already, so of the four that follow two fit: 28 + 2 = 30. The limit is checked
  // before each picture, as both calls add to the same list.
  attachPoints.value = Array.from({ length: 28 }, (_, at) => ({
    oss_key: 'there',
    time_point: -at,
  }))
  // The second choice comes while the first one is copied.
  await Promise.all([addPictures(paths.slice(0, 2)), addPictures(paths.slice(2))])
  await expect.element(page.getByText('Maximum 30 photos')).toBeVisible()
  expect(currentRecord()?.attach).toHaveLength(30)
  await button('Cancel').click()
  await button('Discard').click()
  await expect.poll(() => isTopPage('pages/index/index')).toBe(true)
})

test('what is done before the microphone is allowed changes nothing of the recording that is being saved', async () => {
  goOffline()
  await writeFile('/cache/a.png', 'a')
  await startRecording()
  const record = currentRecord()
  const { name } = record ?? {}
  let becomeSmall = (_paths: string[]) => {}
  void addPictures(new Promise((resolve) => (becomeSmall = resolve)))
  await leaveWhileSaving()

  // Denied only from here on, so the first recording could start. The next page prepares a
  // recording of its own but doesn't begin it.
  const check = vi.spyOn(AudioPermission.prototype, 'checkPermission').mockReturnValue('denied')
  onTestFinished(() => check.mockRestore())
  await openPage('/pages/recording/index')
  // The first recording is still ending, because it waits for the picture that becomeSmall has not
  // delivered.
  expect(recordingEnding.value).toBe(true)
  await page.getByRole('textbox', { name: 'Enter title' }).last().fill('The next one')
  await button('Cancel').click()
  await button('Discard').click()
  await expect.poll(() => isTopPage('pages/index/index')).toBe(true)
  becomeSmall(['/cache/a.png'])
  await expect.poll(() => recordingEnding.value).toBe(false)
  expect(LocalListStore.list).toContain(record)
  // The title typed and the discarding hit the prepared recording alone: the saved one keeps its
  // name, its place in the list and its late picture.
  expect(record).toMatchObject({ name, status: 'waiting', attach: [{}] })
})

test('who allows the microphone in the settings of the browser records at once', async () => {
  // Mocked on the prototype because the page makes a new AudioPermission for every check.
  const check = vi.spyOn(AudioPermission.prototype, 'checkPermission').mockReturnValue('denied')
  const ask = vi.spyOn(AudioPermission.prototype, 'requestRecordingPermission')
  ask.mockResolvedValue(false)
  onTestFinished(() => ask.mockRestore())
  await openPage('/pages/recording/index')
  await button('Settings').click()
  // Who only read where the settings are is asked again.
  await button('OK').click()
  await expect.element(button('Settings')).toBeVisible()

  check.mockRestore()
  await openPermissions()
  // Nobody has tapped anything since: startWhenAllowed begins the recording and closes the
  // explanation 150 ms later.
  await expect.poll(() => recordingStatus.value).toBe('recording')
  await expect.element(button('Settings')).not.toBeInTheDocument()
  await button('Cancel').click()
  await button('Discard').click()
  await expect.poll(() => isTopPage('pages/index/index')).toBe(true)
})

test('a recording that never began does not begin without its page, nor behind what is said about it', async () => {
  // Earlier tests leave records in the list, so only ids that are new since here count at the end.
  const known = LocalListStore.list.map(({ id }) => id)
  await openPage('/pages/recording/index')
  await closePages()
  // A poll for false would pass at once; the wait gives a late start the time to show itself.
  await sleep(1500)
  expect(RecordManager.isNativeRecordingActive()).toBe(false)

  const busy = new DOMException('in use', 'NotReadableError')
  const open = vi.spyOn(navigator.mediaDevices, 'getUserMedia').mockRejectedValue(busy)
  await openPage('/pages/recording/index')
  const dialog = page.getByRole('dialog')
  await expect.element(dialog).toBeVisible()
  // The microphone works again from here, so a second attempt would succeed and be noticed.
  // Showing the page calls start() once more, which does nothing because hasBegun is already set.
  open.mockRestore()
  hidePages()
  showPages()
  await sleep(1500)
  expect(RecordManager.isNativeRecordingActive()).toBe(false)
  await dialog.getByRole('button', { name: 'Back' }).click()
  await expect.poll(() => isTopPage('pages/index/index')).toBe(true)
  // Others may have been uploaded meanwhile.
  expect(LocalListStore.list.filter(({ id }) => !known.includes(id))).toEqual([])
})
