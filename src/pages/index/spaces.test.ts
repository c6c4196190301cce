/*
 * Draws the home page in a browser over a mocked request layer and checks whose records it shows
 * when the account or the space changes. The mock names a record after the space that is current
 * when the request is made, then holds the answer until answerAll releases it. A test can
 * therefore switch first and let the old answers arrive afterwards. signInAs and enter write to
 * the session stores directly, without a login. The tests share one page, so each of them signs in
 * under a name of its own.
 */
import { beforeAll, beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { nextTick } from 'vue'
import { setAppLocale } from '@/common/i18n'
import { selectHomeTexts } from '@/common/i18n/homeTexts'
import { notificationPermissionState } from '@/common/notificationPermission'
import { apiRequest, type ApiResponse } from '@/common/request'
import { onboardingChecked } from '@/common/start/onboardingGate'
import { grantPrivacy } from '@/common/start/privacyGate'
import { openPage } from '@/platform/pages/pages'
import { pressBack } from '@/platform/pages/pressBack'
import { userInfo } from '@/store/userInfo'
import { initUserList } from '@/store/userListStore'
import { resetUser } from '@/store/userStore'
import {
  resetTeamSession,
  teamSession,
  workspaceBoot,
  writeLoginToken,
} from '@/store/workspaceSession'
import { pageOf, startPages } from '@/testing/pages'
import IndexPage from './index.vue'

vi.mock('@/common/request', { spy: true })

beforeAll(async () => {
  setAppLocale('en-US')
  grantPrivacy()
  onboardingChecked.value = true
  // On a busy machine, the browser's own refusal looks like the user's, and is explained in a dialog.
  notificationPermissionState.value = 'done'
  await startPages([
    pageOf('/pages/index/index', IndexPage, { isEntry: true, isQuit: true }),
    pageOf('/pages/detail/index', () => 'a record'),
  ])
})

beforeEach(() => {
  resetUser()
  resetTeamSession()
})

/** Answers the requests for records that wait, each with one of the space that it was sent in. */
const answers: (() => void)[] = []
/**
 * splice(0) empties the queue before the first answer goes out, so none is given twice, and
 * requests made meanwhile wait for the next call.
 */
const answerAll = () => answers.splice(0).forEach((answer) => answer())
vi.mocked(apiRequest).mockImplementation(async ({ url }) => {
  if (url !== 'api/audio-list') return { code: -1, message: '', data: null }
  // Read before the wait, so a late answer still carries the name of the space it was asked in.
  // With an empty teamName the nickname counts, which gives "of Lena" in her own space.
  const space = teamSession.teamName || userInfo.nickname
  const list = [{ public_id: `aud_${space}`, ai_title: `of ${space}`, list_status: 'success' }]
  await new Promise<void>((resolve) => answers.push(resolve))
  return { code: 200, message: '', data: { list, pagination: { total: 1 } } } satisfies ApiResponse
})

function signInAs(nickname: string) {
  writeLoginToken(nickname)
  Object.assign(workspaceBoot, { account: nickname, token: nickname, status: 'ready' })
  Object.assign(userInfo, { isLogin: true, user_id: nickname, nickname, token: nickname })
}

function enter(teamName: string) {
  // An empty name sets teamId back to '', which leads out of the team; the revision goes up for
  // that step too.
  const revision = teamSession.revision + 1
  Object.assign(teamSession, { teamId: teamName, teamName, ownerToken: 'Lena', revision })
}

const home = () => document.querySelector<HTMLElement>('.home')
/**
 * innerText leaves out what CSS hides, and while there is no .home the list is empty.
 */
const shownRecords = () => home()?.innerText.match(/\bof \w+/g) ?? []

/** Whatever the page shows from now on, frame by frame or change by change. */
function watchRecords() {
  const shown = new Set<string>()
  const look = () => shownRecords().forEach((record) => shown.add(record))
  const observer = new MutationObserver(look)
  // The observer reports after a change but before the browser paints, so a record that stands
  // there for a single frame is noted as well.
  observer.observe(document.body, { subtree: true, childList: true, characterData: true })
  return () => {
    look()
    observer.disconnect()
    return [...shown]
  }
}

async function arriveAt(record: string) {
  // Answers again on every try, because the page may send its request only after the first one.
  await vi.waitFor(() => {
    answerAll()
    expect(shownRecords()).toContain(record)
  })
}

test('nothing of another space or account is shown, not for a frame, however late it arrives', async () => {
  signInAs('Lena')
  await arriveAt('of Lena')

  for (const [go, expected] of [
    [() => enter('Harbour'), 'of Harbour'],
    [() => enter('Market'), 'of Market'],
    [() => enter(''), 'of Lena'],
    [() => signInAs('Anna'), 'of Anna'],
  ] as const) {
    // This load of the old space is still unanswered when go() switches. arriveAt releases its
    // answer together with the new ones, and it must leave no trace.
    void initUserList()
    go()
    // Nothing is awaited since the switch, so the old record may still be in the document. It
    // isn't counted, since the observer looks only once something changes.
    const seen = watchRecords()
    await arriveAt(expected)
    expect(seen()).toEqual([expected])
  }

  void initUserList()
  resetUser()
  const seen = watchRecords()
  // The held answers go out only after the signed-out page is drawn, when a record would have no
  // owner left.
  await vi.waitUntil(() => home()?.innerText.includes('Login'))
  answerAll()
  await nextTick()
  expect(seen()).toEqual([])
})

test('a load that later ones overtake has not failed', async () => {
  signInAs('Mina')
  void initUserList()
  await nextTick()
  const latest = initUserList()
  // Without this, awaiting the latest load would hang, as its answer waits for a call of
  // answerAll.
  const answering = setInterval(answerAll)
  onTestFinished(() => clearInterval(answering))
  expect(await latest).toBe(true)
  await arriveAt('of Mina')
  await nextTick()
  expect(home()?.innerText).not.toContain(selectHomeTexts('en-US').loadFilesFailed)
})

test('who comes back after a while sees what was done on another phone', async () => {
  // Nothing is kept of her from the tests before.
  signInAs('Nora')
  await arriveAt('of Nora')
  await openPage('/pages/detail/index')
  // Stands for a change made elsewhere: records asked for from now on are named after it, while
  // user_id and token stay the same.
  userInfo.nickname = 'Nori'
  const later = vi.spyOn(Date, 'now').mockReturnValue(Date.now() + 120_000)
  onTestFinished(() => later.mockRestore())
  pressBack()
  await arriveAt('of Nori')
  expect(shownRecords()).not.toContain('of Nora')

  // Also from another tab of the page.
  await page.getByRole('button', { name: 'Me', exact: true }).click()
  userInfo.nickname = 'Nore'
  // Date.now() already gives the mocked time here, so the clock moves from 120 to 240 seconds
  // ahead.
  later.mockReturnValue(Date.now() + 120_000)
  await page.getByRole('button', { name: 'Home', exact: true }).click()
  await arriveAt('of Nore')
})
