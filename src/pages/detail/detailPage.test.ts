/*
 * Drives the detail page in a browser, through its real routes, with a shared example record
 * standing in for the user's own. Requests go through a spy on apiRequest: by default it rewrites
 * the address and passes it on to the real function, and single tests put their own answers in
 * between to play a refusal, a colleague's change or a transcript that is still being made. Each
 * test begins on the home page with the audio destroyed and the default answers back in place.
 */
import { beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { h, nextTick } from 'vue'
import { hideLoginPopup, loginRedirectUrl } from '@/common/account/loginHost'
import { apiRequest } from '@/common/request'
import { noteOpenedRecord } from '@/common/records/openedRecord'
import { setAppLocale } from '@/common/i18n'
import { isConnected, onNetworkChange } from '@/platform/network'
import { closePages, openPage, restartAt } from '@/platform/pages/pages'
import { AudioPlayer, destroyAudio } from '@/store/audioStore'
import { userInfo } from '@/store/userInfo'
import { getUserInfo } from '@/store/userStore'
import { teamSession } from '@/store/workspaceSession'
import { pageOf, startPages } from '@/testing/pages'
import { signIn } from '@/testing/signIn'
import DetailPage from './index.vue'

vi.mock('@/common/request', { spy: true })
vi.mock('@/platform/network', { spy: true })

await import('@/platform/phone.css')

/**
 * The function itself, not the spy that the import above yields: an answer that called the spy
 * would call itself without end.
 */
const { apiRequest: ask } = await vi.importActual<{ apiRequest: typeof apiRequest }>(
  '@/common/request',
)
const example = 'example-en-US'
const Home = () => h('main', 'Home')
const path = '/pages/detail/index'

/** Own records read like the example. */
const answerWithExample: typeof ask = ({ url, ...options }) =>
  ask({ ...options, url: url.replace(/^api\/(.+)\/aud_\d+$/, `api/share/$1/${example}`) })

// The locale comes first because the tests find buttons, tabs and messages by their English
// wording.
beforeAll(async () => {
  setAppLocale('en-US')
  const home = pageOf('/pages/index/index', Home, { isEntry: true })
  await startPages([home, pageOf(path, DetailPage)])
})

// Tests replace the answers for their own purposes, so the default is set anew before the next
// page opens.
beforeEach(async () => {
  vi.mocked(apiRequest).mockImplementation(answerWithExample)
  destroyAudio()
  await restartAt('/pages/index/index')
})

const tab = (name: string) => page.getByRole('tab', { name, exact: true })
/**
 * Counts recorded calls, so a test either clears them first or compares with an earlier count.
 */
const detailLoads = () =>
  vi.mocked(apiRequest).mock.calls.filter(([{ url }]) => url.includes('/audio-detail/')).length

/** To another app and back. */
async function leaveAndReturn() {
  // Replacing the getter fires no event, so it is dispatched by hand. The tick after each state
  // lets watchers see "hidden" before "visible" follows.
  const state = vi.spyOn(document, 'visibilityState', 'get')
  for (const seen of ['hidden', 'visible'] as const) {
    state.mockReturnValue(seen)
    document.dispatchEvent(new Event('visibilitychange'))
    await nextTick()
  }
  state.mockRestore()
}

// The address asks for the transcript at 5000, yet the summary has to be selected.
test('a shared record opens on its summary and can only be read', async () => {
  await openPage(`${path}?record_id=${example}&type=share&module=transcript&t=5000`)
  await expect.element(page.getByText('Date and stalls').first()).toBeVisible()
  await expect.element(tab('Summary')).toHaveAttribute('aria-selected', 'true')
  // nth counts from 0, so this is a second "More" button.
  await expect.element(page.getByRole('button', { name: 'More' }).nth(1)).not.toBeInTheDocument()

  await tab('Transcript').click()
  await page.getByRole('button', { name: 'Play', exact: true }).click()
  await expect.poll(() => AudioPlayer.currentTime).toBeGreaterThan(0)
})

test('an address without a record asks the service for nothing', async () => {
  // Drops what was recorded before, so that the 0 below speaks of this page alone.
  vi.mocked(apiRequest).mockClear()
  await openPage(path)
  await expect.element(page.getByText('Could not load')).toBeVisible()
  expect(detailLoads()).toBe(0)
})

test('a member who isn’t signed in gets the login, and then the record of their team', async () => {
  // The same address gets 401 while nobody is signed in and the example afterwards. Other requests
  // pass unchanged.
  vi.mocked(apiRequest).mockImplementation(async ({ url, ...options }) => {
    const isForMembers = url.startsWith('api/share/') && url.endsWith('/aud_7')
    if (isForMembers && !userInfo.isLogin) return { code: 401, message: '', data: null }
    return ask({ ...options, url: isForMembers ? url.replace('aud_7', example) : url })
  })
  await openPage(`${path}?record_id=aud_7&type=share`)
  await expect.element(page.getByRole('button', { name: 'Login with Email' })).toBeVisible()
  // The whole address is kept, query included, so that the login can lead back to this record.
  expect(loginRedirectUrl.value).toBe(`${path}?record_id=aud_7&type=share`)
  hideLoginPopup()
  // Signs in behind the popup instead of through its form. The page isn't opened again: it has to
  // load the record by itself.
  await signIn()
  await getUserInfo()
  await expect.element(page.getByText('Date and stalls').first()).toBeVisible()
})

test('a record begins with what its card showed, also without a network', async () => {
  // 61 seconds have to appear as 00:01:01, which can only come from this note while the network is
  // reported as gone.
  noteOpenedRecord({ detailId: example, title: 'Weekly sync', durationSeconds: 61 })
  vi.mocked(isConnected).mockReturnValue(false)
  await openPage(`${path}?record_id=${example}&type=share`)
  await expect.element(page.getByRole('heading', { name: 'Weekly sync' })).toBeVisible()
  await expect.element(page.getByText('00:01:01')).toBeVisible()
  await expect.element(page.getByText('You are offline')).toBeVisible()
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument()
  vi.mocked(isConnected).mockReturnValue(true)
})

test('a citation leads into the transcript, and who comes back to their space reads on', async () => {
  await signIn()
  await getUserInfo()
  await openPage(`${path}?record_id=aud_1&module=transcript&t=14500`)
  await expect.element(tab('Transcript')).toHaveAttribute('aria-selected', 'true')
  // Polled, since the player gets to the place some time after the tab is shown. It has to move
  // there without starting to play.
  await expect.poll(() => AudioPlayer.currentTime).toBeGreaterThan(10)
  expect(AudioPlayer.isPlaying).toBe(false)

  const loads = detailLoads()
  // Into a team and out again with no await between, so the id ends up empty. The page must still
  // load once more and keep its tab.
  teamSession.teamId = 't1'
  teamSession.teamId = ''
  await expect.poll(detailLoads).toBeGreaterThan(loads)
  await expect.element(page.getByText('What do we do if it rains?')).toBeVisible()
  await expect.element(tab('Transcript')).toHaveAttribute('aria-selected', 'true')

  userInfo.isLogin = false
  await expect.element(page.getByText('Please sign in').first()).toBeVisible()
})

test('what is being written stays while the app is hidden', async () => {
  await signIn()
  await getUserInfo()
  await openPage(`${path}?record_id=aud_1&module=transcript`)
  await page
    .getByRole('button', { name: /^Speaker/ })
    .first()
    .click()
  const field = page.getByRole('textbox', { name: 'Name' })
  await field.fill('Dor')
  await leaveAndReturn()
  // Pressed after the return, so the dialog must have outlived it with its text.
  await page.getByRole('button', { name: 'Save', exact: true }).click()
  // It has been sent; the example has no names that could be changed.
  await expect.element(page.getByText('Not found')).toBeVisible()
  // A save that failed leaves the dialog open with what was typed.
  await expect.element(field).toHaveValue('Dor')
  await page.getByRole('button', { name: 'Cancel', exact: true }).click()
})

test('what colleagues have corrected in an open transcript is there when the app comes back', async () => {
  await signIn()
  await getUserInfo()
  let question = 'What do we do if it rains?'
  // Reads the variable at each request, so assigning another question later changes the next
  // answer. Replacing in the JSON text finds the sentence wherever it stands in the data.
  vi.mocked(apiRequest).mockImplementation(async (options) => {
    const { data, ...answer } = await answerWithExample(options)
    const text = JSON.stringify(data).replaceAll('What do we do if it rains?', question)
    return { ...answer, data: JSON.parse(text) }
  })
  await openPage(`${path}?record_id=aud_1&module=transcript`)
  await expect.element(page.getByText(question)).toBeVisible()
  // Changes only what the service would say. The open page learns of it when it asks again on
  // return.
  question = 'And if it snows?'
  await leaveAndReturn()
  await expect.element(page.getByText(question)).toBeVisible()
})

test('a speaker without a name doesn’t get that of the label', async () => {
  await signIn()
  await getUserInfo()
  await openPage(`${path}?record_id=aud_1&module=transcript`)
  await page
    .getByRole('button', { name: /^Speaker/ })
    .first()
    .click()
  // Saved without typing: the dialog closes, but the label that stood in for a name must not be
  // sent as one.
  await page.getByRole('button', { name: 'Save', exact: true }).click()
  await expect.element(page.getByText('Edit speaker')).not.toBeInTheDocument()
  const urls = vi.mocked(apiRequest).mock.calls.map(([{ url }]) => url)
  expect(urls).not.toContain('api/audio/speaker-name-map')
})

// The transcript is in front here, and the checkbox for speakers is the sign that its export was
// opened.
test('the menu exports what is in front', async () => {
  await signIn()
  await getUserInfo()
  await openPage(`${path}?record_id=aud_1&module=transcript`)
  await expect.element(page.getByText('What do we do if it rains?')).toBeVisible()
  await page.getByRole('button', { name: 'More' }).first().click()
  await page.getByRole('menuitem', { name: 'Export transcript / summary' }).click()
  await expect.element(page.getByRole('checkbox', { name: 'Include speakers' })).toBeVisible()
})

test('a transcript that comes while its reader looks elsewhere is there when they are back', async () => {
  await signIn()
  await getUserInfo()
  let status = 'processing'
  // While the status is "processing", the detail carries it and the transcript comes back without
  // sentences. After "success" both requests get the example's transcript, as the status is read
  // at each call.
  vi.mocked(apiRequest).mockImplementation(async (options) => {
    const answer = await answerWithExample(options)
    const isDetail = options.url.includes('/audio-detail/')
    if (isDetail) Object.assign(answer.data as object, { transcript_status: status })
    if (!options.url.includes('/transcript/') || status === 'success') return answer
    return { ...answer, data: { transcripts: { text: '', sentences: [] } } }
  })
  await openPage(`${path}?record_id=aud_2&module=transcript`)
  await expect.element(page.getByText('Transcribing').first()).toBeVisible()
  await tab('Summary').click()
  // The transcript gets ready while the summary is in front. Opening another page and closing it
  // then brings the reader back.
  status = 'success'
  await openPage(path)
  await closePages()
  // The page that closes is still there.
  await tab('Transcript').first().click()
  const sentence = page.getByText('What do we do if it rains?')
  await expect.element(sentence).toBeVisible()

  // Somebody has shut the user out meanwhile.
  vi.mocked(apiRequest).mockResolvedValue({ code: 403, message: '', data: null })
  await openPage(path)
  await closePages()
  await expect.element(page.getByText('access denied').last()).toBeVisible()
  // The sentences had been loaded already, so the refusal has to take them out of view too.
  await expect.element(sentence).not.toBeVisible()
})

test('a transcript that couldn’t be loaded for want of a network comes with it', async () => {
  await openPage(`${path}?record_id=${example}&type=share`)
  await expect.element(page.getByText('Date and stalls').last()).toBeVisible()
  // Only from here on, once the summary is there: the transcript is then the part that lacks a
  // network.
  vi.mocked(isConnected).mockReturnValue(false)
  await tab('Transcript').last().click()
  await expect.element(page.getByText('You are offline').first()).toBeVisible()
  // Set before the listeners run, so that one that asks for the state again gets the same answer
  // as the event gives.
  vi.mocked(isConnected).mockReturnValue(true)
  // The stubbed state announces nothing by itself, so the listeners are taken from the spy's
  // recorded calls and called directly.
  const listeners = vi.mocked(onNetworkChange).mock.calls
  for (const [listener] of listeners) listener({ isConnected: true })
  await expect.element(page.getByText('What do we do if it rains?')).toBeVisible()
})
