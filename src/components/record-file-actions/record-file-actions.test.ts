import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { h } from 'vue'
import { setAppLocale } from '@/common/i18n'
import type { HomeListItem } from '@/common/records/homeListItem'
import { apiRequest, type ApiRequestOptions, type ApiResponse } from '@/common/request'
import { readRecordingItem } from '@/common/types/recording'
import { personalWorkspaceTheme } from '@/common/workspaceTheme'
import { fileExists, userDataDir, writeFile } from '@/platform/files/files'
import { shareFile } from '@/platform/shareSheet'
import { storageKeys } from '@/platform/storage'
import { followRecords, type RecordChange } from '@/store/cloudRecords/recordChanges'
import { createLocalRecord, findLocalRecord, reconcileSubmittedRecords } from '@/store/listStore'
import { cloudList } from '@/store/userListStore'
import { draw, drawDriven } from '@/testing/draw'
import { fileMenuEntries } from './fileMenu'
import RecordFileActions from './record-file-actions.vue'

// With spy the real functions stay in place until a test gives them another behaviour, and their
// calls are recorded.
vi.mock('@/common/request', { spy: true })
vi.mock('@/platform/shareSheet', { spy: true })

await import('@/platform/phone.css')

/**
 * Holds just the fields needed here, hence the cast. It is a cloud record that is done, in no
 * folder and without audio.
 */
const record = {
  id: 'aud_1',
  kind: 'online',
  title: 'Weekly sync',
  taskStatus: 'success',
  folderId: '',
  favorite: false,
  audioUrl: '',
  canManage: true,
} as HomeListItem

const folders: { public_id: string; name: string }[] = []
const sent: [url: string, data: unknown][] = []
const changed = vi.fn<(item: HomeListItem, request: object) => void>()

const props = {
  identity: 'lena',
  loggedIn: true,
  team: false,
  theme: personalWorkspaceTheme,
  onChanged: changed,
}
const drawMenu = () => drawDriven(RecordFileActions, props)

beforeEach(() => {
  setAppLocale('en-US')
  changed.mockClear()
  sent.length = 0
  folders.length = 0
  // Set anew each time, since a test may replace it for good. Answers queued with a Once method
  // are used up before this one is asked.
  vi.mocked(apiRequest).mockImplementation(
    async ({ url, method, data = {} }: ApiRequestOptions) => {
      if (method === 'GET') {
        // A copy, so that a folder removed later does not vanish from a list already handed out.
        const answer = { list: [...folders], pagination: { total: folders.length } }
        return { code: 200, message: '', data: answer }
      }
      sent.push([url, data])
      // A folder that is made shows up in the next list, as the test that creates one and then
      // chooses it needs.
      if (url === 'api/folders') folders.push({ public_id: 'fld_1', name: 'Plans' })
      return { code: 200, message: '', data: null }
    },
  )
})

const busy = { taskStatus: 'processing' }
/**
 * With the empty audioUrl of the base record and no exportPath, this one has nothing to export.
 */
const local = { kind: 'local', taskStatus: 'waiting' } as const

test.each<[what: string, Partial<HomeListItem>, inTeam: boolean, labels: string]>([
  ['A record', {}, false, 'Share/Export, Add to folder, Favorite, Rename, Delete'],
  [
    'A favourite in a folder',
    { folderId: 'fld_1', favorite: true },
    false,
    'Share/Export, Remove from folder, Unfavorite, Rename, Delete',
  ],
  ['A record at work', busy, false, 'Share/Export, Add to folder, Favorite, Delete'],
  ['A record of a team', busy, true, 'Share/Export, Add to folder, Favorite, Move to recycle bin'],
  ['One on the phone', { ...local, exportPath: 'a.mp3' }, true, 'Share/Export, Rename, Delete'],
  ['One that has no sound yet', local, true, 'Rename, Delete'],
])('%s can be managed', (_, change, isInTeam, labels) => {
  // Off the detail page, so deleting just the audio is not among the entries.
  const entries = fileMenuEntries({ ...record, ...change }, { isInTeam, onDetailPage: false })
  expect(entries.map(({ label }) => label).join(', ')).toBe(labels)
})

test('a new folder is there to choose, and the record goes into it', async () => {
  const menu = drawMenu()
  menu.open(record)
  await page.getByRole('menuitem', { name: 'Add to folder' }).click()
  await page.getByRole('button', { name: 'Create Folder' }).click()
  await page.getByRole('textbox').fill('  Plans ')
  await page.getByRole('button', { name: 'Confirm' }).click()
  await page.getByRole('radio', { name: 'Plans' }).click()
  await page.getByRole('button', { name: 'Move to Folder' }).click()
  // Both changes have to be reported before the requests are compared, or the second could still
  // be missing.
  await vi.waitFor(() => expect(changed).toHaveBeenCalledTimes(2))
  // The name arrives without the spaces typed around it, and the record goes into the folder by
  // the id that the service gave.
  expect(sent).toEqual([
    ['api/folders', { name: 'Plans' }],
    ['api/folders/fld_1/files/batch', { action: 'add', file_public_ids: ['aud_1'] }],
  ])
})

test('a folder that a colleague has deleted is not offered again', async () => {
  folders.push({ public_id: 'fld_1', name: 'Plans' }, { public_id: 'fld_2', name: 'Talks' })
  const menu = drawMenu()
  menu.open(record)
  await page.getByRole('menuitem', { name: 'Add to folder' }).click()
  await page.getByRole('radio', { name: 'Plans' }).click()
  // Deleted at the service after the user has chosen it, so the screen still offers what is gone.
  folders.shift()
  vi.mocked(apiRequest).mockResolvedValueOnce({ code: 404, message: 'Gone', data: null })
  await page.getByRole('button', { name: 'Move to Folder' }).click()
  await expect.element(page.getByText('This folder has been deleted')).toBeVisible()
  await expect.element(page.getByRole('radio', { name: 'Plans' })).not.toBeInTheDocument()
  await page.getByRole('radio', { name: 'Talks' }).click()
  await page.getByRole('button', { name: 'Move to Folder' }).click()
  await expect.element(page.getByRole('radio')).not.toBeInTheDocument()
  expect(changed).toHaveBeenCalledWith(record, { action: 'folder', folderId: 'fld_2' })
})

test('who leaves while a folder is made is not offered its name again', async () => {
  // Vue also calls the ref function with null when the component goes. The first instance is kept,
  // as ??= assigns only while there is none.
  let menu: InstanceType<typeof RecordFileActions> | undefined
  const redraw = draw(
    ({ isLeft }: { isLeft?: boolean }) =>
      isLeft ? null : h(RecordFileActions, { ...props, ref: (it) => void (menu ??= it as never) }),
    {},
  )
  menu?.open(record)
  await page.getByRole('menuitem', { name: 'Add to folder' }).click()
  await page.getByRole('button', { name: 'Create Folder' }).click()
  await page.getByRole('textbox').fill('Plans')
  let answer: (given: ApiResponse) => void = () => {}
  // Holds the request open until the test calls answer, which leaves time to go away in between.
  vi.mocked(apiRequest).mockReturnValueOnce(new Promise((resolve) => (answer = resolve)))
  await page.getByRole('button', { name: 'Confirm' }).click()
  // The request must be under way before the page is left, or there would be nothing left to wait
  // for.
  await vi.waitFor(() => expect(vi.mocked(apiRequest).mock.lastCall?.[0].method).toBe('POST'))
  redraw({ isLeft: true })
  // The name being created is kept in storage under a key with these words. It has to outlast the
  // component while the outcome is open, and to go once the service has agreed.
  const isKept = () => storageKeys().some((key) => key.includes('new folder'))
  expect(isKept()).toBe(true)
  answer({ code: 200, message: '', data: null })
  await expect.poll(isKept).toBe(false)
})

test('a name that could not be saved, or a colleague has changed, is still there', async () => {
  const answer = (code: number, message: string, data: unknown = null) =>
    vi.mocked(apiRequest).mockResolvedValueOnce({ code, message, data })
  const change = vi.fn<(id: string, change: RecordChange) => void>()
  followRecords({ change })
  const menu = drawMenu()
  menu.open(record)
  await page.getByRole('menuitem', { name: 'Rename' }).click()
  await page.getByRole('textbox').fill('Plans')
  // Two answers are queued for one press of Confirm: a failure without any text, then a refusal.
  // The user sees the text of the second, and the name typed stays in the field.
  answer(-1, '')
  answer(400, 'No')
  await page.getByRole('button', { name: 'Confirm' }).click()
  await expect.element(page.getByText('No', { exact: true })).toBeVisible()
  await expect.element(page.getByRole('textbox')).toHaveValue('Plans')

  // The service reports another title than the one typed. That title is passed on as a change of
  // the record, and the user is asked before it is replaced.
  answer(200, '', { ai_title: 'Standup' })
  await page.getByRole('button', { name: 'Confirm' }).click()
  await expect.element(page.getByText('Standup')).toBeVisible()
  expect(change).toHaveBeenLastCalledWith('aud_1', { title: 'Standup' })
  await page.getByRole('button', { name: 'Replace' }).click()
  // Called once in all: neither the failed attempt nor the question about the other name counts as
  // a change made here.
  await vi.waitFor(() => expect(changed).toHaveBeenCalledOnce())
  expect(change).toHaveBeenLastCalledWith('aud_1', { title: 'Plans' })
  await expect.element(page.getByRole('textbox')).not.toBeInTheDocument()
})

test('a recording of the phone goes to others under its title; one whose file is gone says so', async () => {
  const exportPath = `${userDataDir}/1766500000000.wav`
  // The slash cannot be part of a file name, so the shared copy is called "Plans 1_2".
  const onPhone = { ...record, ...local, title: 'Plans 1/2', exportPath }
  const menu = drawMenu()
  const share = async () => {
    menu.open(onPhone)
    await page.getByRole('menuitem', { name: 'Share/Export' }).click()
  }
  // Nothing has been written to the path yet, so this first attempt meets a missing file.
  await share()
  await expect.element(page.getByText('Could not share')).toBeVisible()

  await writeFile(exportPath, new Blob(['sound']))
  // Clearing sets the count of calls back to zero, and the fixed result keeps the phone's own
  // share sheet from opening.
  vi.mocked(shareFile).mockClear().mockResolvedValue('closed')
  // Watched from here on, to find the timer that will remove the copy.
  const later = vi.spyOn(window, 'setTimeout')
  await share()
  await vi.waitFor(() => expect(shareFile).toHaveBeenCalledOnce())
  const copy = vi.mocked(shareFile).mock.calls[0]?.[0] ?? ''
  expect(copy).toMatch(/\/Plans 1_2\.wav$/)

  // The copy holds the space of a recording that is deleted meanwhile.
  const findTimer = () => later.mock.calls.find(([, time]) => time === 600_000)?.[0]
  await expect.poll(findTimer).toBeTypeOf('function')
  expect(fileExists(copy)).toBe(true)
  // Runs the timer's callback by hand instead of waiting its ten minutes. The copy goes and the
  // recording itself stays.
  const drop = findTimer()
  if (typeof drop === 'function') drop()
  expect([copy, exportPath].map(fileExists)).toEqual([false, true])
  later.mockRestore()
})

test.each([
  ['saw both deletes only the phone’s copy', true, []],
  ['saw one deletes the recording', false, [['api/audio-delete/aud_9', {}]]],
])(
  'a recording leaves the phone while its user is asked: who %s',
  async (_, isSeenBefore, deletions) => {
    // The same key is part of the cloud recording's address and of the phone's record, which ties
    // the two together.
    const file_path_oss_key = 'app/original/1.wav'
    const file_url = `https://files.test/${file_path_oss_key}?signature=1`
    const listed = [readRecordingItem({ public_id: 'aud_9', file_url })]
    const status = 'create_pending'
    const { id: localId } = await createLocalRecord({ name: 'Talk', status, file_path_oss_key })
    // Decides what the user saw when the menu opened: both entries, or the phone's alone.
    cloudList.value = isSeenBefore ? listed : []
    const menu = drawMenu()
    menu.open({ ...record, ...local, localId })
    await page.getByRole('menuitem', { name: 'Delete' }).click()
    const confirm = page.getByRole('button', { name: 'Delete' })
    // The question has to be open before the lists change, as the case is about what happens
    // between asking and confirming.
    await expect.element(confirm).toBeVisible()

    cloudList.value = listed
    // Drops the phone's record now that the cloud has the recording, so Delete is confirmed for
    // something no longer there.
    reconcileSubmittedRecords(listed)
    expect(findLocalRecord(localId)).toBeNull()
    await confirm.click()
    await vi.waitFor(() => expect(changed).toHaveBeenCalledOnce())
    // Who had both in view loses nothing in the cloud. For who saw one, that one has become aud_9,
    // and it is deleted there.
    expect(sent).toEqual(deletions)
  },
)

test('who no longer waits for a name to be saved can go on, and it is saved all the same', async () => {
  const menu = drawMenu()
  menu.open(record)
  await page.getByRole('menuitem', { name: 'Rename' }).click()
  await page.getByRole('textbox').fill('Plans')
  let answer: (given: ApiResponse) => void = () => {}
  const saved = new Promise<ApiResponse>((resolve) => (answer = resolve))
  // Reads find nothing and every other request waits for the same promise, so the save stays open
  // for as long as the test likes.
  vi.mocked(apiRequest).mockImplementation(async ({ method }) =>
    method === 'GET' ? { code: 404, message: '', data: null } : saved,
  )
  // Put in place before Confirm, so that the waiting times begun by it run on the fake clock.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  onTestFinished(() => void vi.useRealTimers())
  await page.getByRole('button', { name: 'Confirm' }).click()
  // Moves the clock on by eight seconds with the save still unanswered, after which the dialog can
  // be closed.
  await vi.advanceTimersByTimeAsync(8000)
  await page.getByRole('button', { name: 'Close' }).click()
  await vi.advanceTimersByTimeAsync(1000)
  await expect.element(page.getByRole('textbox')).not.toBeInTheDocument()

  // The same record can be opened again, and renaming is offered, although the first save has no
  // answer yet.
  menu.open(record)
  await expect.element(page.getByRole('menuitem', { name: 'Rename' })).toBeVisible()
  // The answer comes long after the dialog has gone, and the change is still reported, once.
  answer({ code: 200, message: '', data: null })
  await vi.waitFor(() => expect(changed).toHaveBeenCalledOnce())
})
