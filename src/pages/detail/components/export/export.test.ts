/*
 * Draws the export sheets in a browser and follows what a user does there, from a tap to the
 * request and the toast it ends in. Requests made through `apiRequest` are answered from `answers`
 * by path, and noted in `asked`; toasts are read back with `told`. A test sets its answers before
 * it draws or taps, and holds one back with `delayed` when something has to happen while a request
 * is on its way. Pauses between polls are cut to nothing, so that long waits can be tested too.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { setAppLocale } from '@/common/i18n'
import { apiRequest, type ApiRequestOptions, type ApiResponse } from '@/common/request'
import { showAppToast } from '@/common/toast'
import { personalWorkspaceTheme } from '@/common/workspaceTheme'
import { shareExportedFile } from '@/hooks/shareExportedFile'
import { openSchema } from '@/platform/opener'
import { userInfo } from '@/store/userInfo'
import { addressAnswering } from '@/testing/oddAnswers'
import { drawDriven } from '@/testing/draw'
import { tap } from '@/testing/touch'
import ExportExport from './export-export.vue'

// With `spy` the real module stays in place and its calls are recorded; `beforeEach` then gives
// `apiRequest` an implementation of its own.
vi.mock('@/common/request', { spy: true })
vi.mock('@/common/toast', { spy: true })
// This module and the opener are replaced outright, so no test shares a file or leaves for another
// page.
vi.mock('@/hooks/shareExportedFile', () => ({ shareExportedFile: vi.fn<() => void>() }))
vi.mock('@/platform/opener', () => ({ openSchema: vi.fn<() => void>() }))

await import('@/platform/phone.css')

const answer = (code: number, data: unknown = null, message = ''): ApiResponse => ({
  code,
  message,
  data,
})
/**
 * Code -1 stands for a request that met no answer at all, unlike 502, where something did answer.
 */
const lost = answer(-1, null, 'request:fail')
const mayArrive = expect.stringContaining('it may still arrive')

/**
 * A promise keeps the request open until the test settles it. A function is called anew for each
 * request, so its answer can change from one poll to the next.
 */
type Answer = ApiResponse | Promise<ApiResponse> | (() => ApiResponse)

/** The service is asked again at once. */
let betweenPolls = () => {}
/**
 * The real timer has to be kept before it is replaced, or the replacement would call itself
 * without end.
 */
const wait = globalThis.setTimeout
globalThis.setTimeout = ((run: () => void, ms?: number) => {
  // 1500 is the interval of `checks` in useAppExport. Timers with another delay run as long as
  // they were asked to, so a changed interval there has to be changed here too.
  const isPoll = ms === 1500
  // This runs when the pause begins, so what it changes is already seen by the next poll.
  if (isPoll) betweenPolls()
  return wait(run, isPoll ? 0 : ms)
}) as typeof setTimeout

/** What the service answers next, by the end of the path. */
let answers: Record<string, Answer>
const asked = vi.fn<(path: string, data?: unknown) => void>()
const told = () => vi.mocked(showAppToast).mock.calls.map(([{ title }]) => title)

// Each test starts signed in, with a connected Notion account that offers a single page, and with
// no calls or poll hook left over from the test before.
beforeEach(() => {
  setAppLocale('en-US')
  Object.assign(userInfo, { isLogin: true, user_id: 'u1' })
  vi.clearAllMocks()
  betweenPolls = () => {}
  answers = {
    'notion/status': answer(200, { connected: true, status: 'active' }),
    'notion/pages': answer(200, { pages: [{ id: 'p1', title: 'Plans', breadcrumb: '' }] }),
  }
  vi.mocked(apiRequest).mockImplementation(async ({ url, data }: ApiRequestOptions) => {
    // Prefix and query are cut off, so "api/notion/status?x=1" is looked up as "notion/status".
    const path = url.replace(/^api\//, '').replace(/\?.*/, '')
    asked(path, data)
    // A path without a prepared answer gets a 404, so a request the test didn't foresee fails like
    // one the service refuses.
    const given = answers[path] ?? answer(404)
    return typeof given === 'function' ? given() : given
  })
})

const timesAsked = (path: string) => asked.mock.calls.filter(([one]) => one === path).length

const drawExport = () =>
  drawDriven(ExportExport, {
    theme: personalWorkspaceTheme,
    identity: 'u1',
    audioId: 'aud_1',
    title: 'Plans',
    cards: [],
    locale: 'en-US',
    defaultEmail: 'lena@example.com',
    loggedIn: true,
  })

const button = (name: string) => page.getByRole('button', { name, exact: true })

/** An answer that comes when the test says so. */
function delayed() {
  let give = (_answer: ApiResponse) => {}
  // The promise runs its callback at once, so `give` is already the real resolver when it is
  // returned.
  const coming = new Promise<ApiResponse>((resolve) => (give = resolve))
  return { coming, give }
}

async function closeSheet() {
  // The tap lands near the top left corner, beside the sheet. Waiting for the dialog to go keeps
  // the next step from meeting it half closed.
  await tap({ x: 10, y: 10 })
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument()
}

test.each<[what: string, ApiResponse, words: unknown]>([
  ['is on its way', answer(200), 'Send task submitted'],
  ['was refused', answer(400, null, 'No such mailbox'), 'No such mailbox'],
  ['got no answer', lost, mayArrive],
  ['met a broken service', answer(502), mayArrive],
])('who taps twice sends one e-mail, and hears that it %s', async (_, given, words) => {
  // The answer is held back so that the second tap falls while the first request is still open.
  const { coming, give } = delayed()
  answers['export/submit'] = coming
  drawExport().openContent()
  const send = button('Send')
  await send.click()
  // `force` clicks without waiting for the button to become enabled, which it may not be while the
  // e-mail is being sent.
  await send.click({ force: true })
  give(given)
  await vi.waitFor(() => expect(told()).toEqual([words]))
  expect(timesAsked('export/submit')).toBe(1)
  // Only an accepted task closes the sheet; after the other answers it stays, so the user can try
  // again.
  const isOpen = given.code !== 200
  await expect.poll(() => page.getByRole('dialog').elements().length).toBe(isOpen ? 1 : 0)
})

test('who mistypes an address hears it, and what they typed stays', async () => {
  drawExport().openContent()
  const field = page.getByPlaceholder('Enter an email address')
  // The part after the @ has no dot, so `isEmailAddress` turns it down before anything is asked of
  // the service.
  await field.fill('kai@example')
  await userEvent.keyboard('{Enter}')
  await vi.waitFor(() => expect(told()).toEqual(['Enter a valid email address']))
  await expect.element(field).toHaveValue('kai@example')
  expect(timesAsked('export/submit')).toBe(0)
})

test('an address is still there when its sheet or the app was closed, until something is sent to it', async () => {
  answers['export/submit'] = answer(200)
  const field = page.getByPlaceholder('Enter an email address')
  const { openContent } = drawExport()
  openContent()
  await field.fill('kai@example.com')
  await closeSheet()
  openContent()
  await expect.element(field).toHaveValue('kai@example.com')
  await button('Send').click()
  await expect.element(page.getByRole('dialog')).not.toBeInTheDocument()
  openContent()
  // Sending has dropped the kept address, so the sheet falls back on the record's default one.
  await expect.element(field).toHaveValue('lena@example.com')
})

test('an e-mail goes its way without the sheet, and what goes wrong is told', async () => {
  const { coming, give } = delayed()
  answers['export/submit'] = coming
  const sheets = drawExport()
  sheets.openContent()
  await button('Send').click()
  await closeSheet()
  // Asked for once more, it is the same one.
  sheets.openContent()
  await button('Send').click()
  await closeSheet()
  give(answer(400, null, 'No such mailbox'))
  await vi.waitFor(() => expect(told()).toContain('No such mailbox'))
  // The second Send came while the first was still unanswered, and must not have led to a second
  // request.
  expect(timesAsked('export/submit')).toBe(1)
})

test('a file is followed until it is there, unless its sheet closes', async () => {
  const file = { file_name: 'Plans.txt', download_url: addressAnswering({ parts: ['Rain'] }) }
  answers['export/file/submit'] = answer(200, { task_id: 5 })
  const sheets = drawExport()
  // The closed round comes first: a file shared late from it would still be caught by the count
  // after the loop.
  for (const isClosed of [true, false]) {
    const { coming, give } = delayed()
    answers['export/file/status'] = coming
    sheets.openContent()
    await button('Export file').click()
    // The sheet may only be closed once the export is under way, or the round would prove nothing.
    await expect.element(button('Exporting…')).toBeVisible()
    if (isClosed) await closeSheet()
    give(answer(200, { status: 'success', ...file }))
    await coming
    await vi.waitFor(() => expect(shareExportedFile).toHaveBeenCalledTimes(isClosed ? 0 : 1))
  }
  expect(shareExportedFile).toHaveBeenCalledOnce()
  expect(vi.mocked(shareExportedFile).mock.lastCall?.[0]).toMatch(/\/convert\/Plans\.txt$/)
  expect(told()).toEqual([])
})

/**
 * No destination is picked here: the account names none, so the first page, p1, is already
 * selected.
 */
async function sendToNotion() {
  const sheets = drawExport()
  sheets.openApps()
  await page.getByRole('button', { name: 'Notion' }).click()
  const send = button('Send to selected page')
  await send.click()
  return sheets
}

/**
 * A task the service has taken but not finished; as a status answer it keeps the polling going.
 */
const underway = { task_public_id: 'exp_1', status: 'pending' }

// `submitted` answers the sending and `followed` each poll after it. In the failed case the words
// must come from `error_msg`, not from the answer's own message, "success".
test.each<[what: string, submitted: ApiResponse, followed: ApiResponse, words: unknown]>([
  ['arrived', answer(200, underway), answer(200, { status: 'success' }), 'Sent to Notion'],
  ['was refused', answer(400, null, 'Access has ended'), lost, 'Access has ended'],
  [
    'failed, since somebody has withdrawn the access',
    answer(200, underway),
    answer(200, { status: 'failed', error_msg: 'Access has ended' }, 'success'),
    'Access has ended',
  ],
  ['may have left', lost, lost, mayArrive],
  ['may arrive, since nobody answers any more', answer(200, underway), lost, mayArrive],
  ['may arrive, since it takes long', answer(200, underway), answer(200, underway), mayArrive],
])('who sends a document to an app hears that it %s', async (_, submitted, followed, words) => {
  answers['notion/export/submit'] = submitted
  answers['notion/export/status'] = followed
  await sendToNotion()
  await vi.waitFor(() => expect(told()).toEqual([words]))
  expect(asked).toHaveBeenCalledWith('notion/export/submit', {
    audio_public_id: 'aud_1',
    content: 'summary',
    parent_page_id: 'p1',
    parent_page_title: 'Plans',
  })
})

test('a document goes its way without the sheet; only what goes wrong is told', async () => {
  answers['notion/export/submit'] = answer(200, underway)
  for (const end of ['success', 'failed']) {
    const { coming, give } = delayed()
    answers['notion/export/status'] = coming
    await sendToNotion()
    await expect.element(page.getByText('Sending to Notion…')).toBeVisible()
    await closeSheet()
    give(answer(200, { status: end }))
    await coming
  }
  // Two rounds leave one toast: the success stayed silent because its sheet was closed, and the
  // failure, which brought no reason, got the general words.
  await vi.waitFor(() => expect(told()).toEqual(['Failed to send to Notion']))
})

test('who connects an app in the browser goes on where they were', async () => {
  let isConnected = false
  answers['notion/status'] = () => answer(200, { connected: isConnected })
  answers['notion/auth/url'] = answer(200, { auth_url: 'https://notion.example/allow' })
  const sheets = drawExport()
  sheets.openApps()
  await page.getByRole('button', { name: 'Notion' }).click()
  await button('Connect Notion').click()
  // `connect` notes that it awaits the user just before it opens the browser, so resuming any
  // earlier would do nothing.
  await vi.waitFor(() => expect(openSchema).toHaveBeenCalledWith('https://notion.example/allow'))

  // The user comes back without an answer, then with one that the service doesn't know at once.
  await sheets.resumeThirdPartyOAuth()
  // One question when the app was opened, then ten after the return, the first of them without a
  // pause.
  expect(timesAsked('notion/status')).toBe(11)
  await button('Connect Notion').click()
  await vi.waitFor(() => expect(openSchema).toHaveBeenCalledTimes(2))
  // The first check still hears no; the flag turns during the pause after it, so the second one
  // hears yes.
  betweenPolls = () => (isConnected = true)
  await sheets.resumeThirdPartyOAuth()
  await expect.element(button('Send to selected page')).toBeVisible()
})

test('who has withdrawn the access gets the way to allow it again', async () => {
  answers['notion/export/submit'] = () => {
    // The access ends with the submission itself: the sheet opened as connected, and only the look
    // afterwards finds it gone.
    answers['notion/status'] = answer(200, { connected: false, status: 'revoked' })
    return answer(400, null, 'Access has ended')
  }
  await sendToNotion()
  await expect.element(button('Connect Notion')).toBeVisible()
})

test('without its folders, an account still takes documents', async () => {
  answers['google/status'] = answer(200, { connected: true })
  // The folders fail but the account is connected, so the root is the one place left, and it has
  // to be selected for sending to be possible.
  answers['google/folders'] = answer(500)
  drawExport().openApps()
  await page.getByRole('button', { name: 'Google Docs' }).click()
  await expect.element(button('My Drive (root)')).toBeVisible()
  await expect
    .element(button('Send to selected location'))
    .toHaveAttribute('aria-disabled', 'false')
})
