/*
 * Plays logins through in the browser, with the tests standing in for the service by way of
 * `apiRequest`. Home draws the popup itself, the settings page doesn't, and the see-through login
 * page serves such pages. The pages are started once; storage, user, popup and open pages are
 * shared by the tests and set back before each. The tests then follow cancelling, asking again,
 * consent, a full login by email, and a user whose login may have ended.
 */
import { beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { h } from 'vue'
import {
  hideLoginPopup,
  loginPopupVisible,
  openLogin,
  showLoginPopup,
} from '@/common/account/loginHost'
import { setAppLocale } from '@/common/i18n'
import { apiRequest } from '@/common/request'
import { enterTeamAgain } from '@/common/team/teamSpaces'
import PageLogin from '@/components/uni-login/page-login.vue'
import { pressBackOnSurfaces } from '@/platform/backPress'
import { closePages, openPage, openPages, restartAt } from '@/platform/pages/pages'
import { readStorage, removeStorage, writeStorage } from '@/platform/storage'
import { resetUser } from '@/store/userStore'
import { userInfo } from '@/store/userInfo'
import { writeLoginToken } from '@/store/workspaceSession'
import { pageOf, startPages } from '@/testing/pages'
import LoginPage from './index.vue'

vi.mock('@/common/request', { spy: true })
vi.mock('@/common/team/teamSpaces', { spy: true })

const home = '/pages/index/index'

beforeAll(() =>
  startPages([
    pageOf(home, () => h(PageLogin, { route: 'pages/index/index' }), { isEntry: true }),
    pageOf('/pages/setting/setting', () => 'settings'),
    pageOf('/pages/login/index', LoginPage, { isSeeThrough: true }),
  ]),
)

beforeEach(async () => {
  setAppLocale('en-US')
  // Drops the calls and answers of the test before, which the check for no requests at all relies
  // on.
  vi.mocked(apiRequest).mockReset().mockResolvedValue({ code: 200, message: '', data: {} })
  resetUser()
  hideLoginPopup()
  // A consent stored by an earlier test would spoil the one about consent.
  for (const key of ['login_region', 'login_agreement_checked']) removeStorage(key)
  writeStorage('login_region_switch_unlocked', true)
  writeStorage('login_region', 'international')
  await restartAt(home)
  // A popup of the test before may still be leaving, and its buttons would be found as well.
  await vi.waitUntil(() => sheets() === 0)
})

/**
 * Counts what is in the document, including a popup on its way out, whereas `loginPopupVisible`
 * turns false at once.
 */
const sheets = () => document.querySelectorAll('.login-popup-shell').length
const button = (name: string) => page.getByRole('button', { name, exact: true })

test('a page has the popup on itself, or behind a page that lets it show through', async () => {
  openLogin(home)
  await button('Login with Email').click()
  await button('Back').click()
  await page.getByRole('button', { name: 'Cancel' }).click()
  await expect.poll(sheets).toBe(0)
  // After the cancelling, home is again the one open page.
  expect([loginPopupVisible.value, openPages().length]).toEqual([false, 1])

  await openPage('/pages/setting/setting')
  openLogin('/pages/setting/setting')
  await button('Login with Email').click()
  // The settings text has to be visible behind the popup, and the popup must be there just once.
  await expect.element(page.getByText('settings')).toBeVisible()
  expect(sheets()).toBe(1)
  await button('Back').click()
  await page.getByRole('button', { name: 'Cancel' }).click()
  // Cancelling also takes the login page away, so the settings page is on top again.
  await expect.poll(() => openPages().at(-1)?.route).toBe('pages/setting/setting')
  expect(loginPopupVisible.value).toBe(false)
})

test('a popup that is asked for while it leaves comes back', async () => {
  showLoginPopup(home)
  await page.getByRole('button', { name: 'Cancel' }).click()
  expect(loginPopupVisible.value).toBe(false)
  // Asked for without waiting for the sheet to go, so the end of the leaving must not hide the new
  // popup.
  showLoginPopup(home)
  await button('Login with Email').click()
  expect(loginPopupVisible.value).toBe(true)
})

test('in the mainland a code is sent only after the consent to the terms', async () => {
  showLoginPopup(home)
  await button('Mainland China').click()
  expect(readStorage('login_region')).toBe('mainland')
  // The country code, hyphens and trailing space are typed on purpose: the toast below shows the
  // number as +86 13812345678.
  await page.getByPlaceholder('Enter phone number').fill('+86 138-1234-5678 ')
  await button('Get code').click()
  await button('Disagree').click()
  await expect.element(button('Disagree')).not.toBeInTheDocument()
  await button('Get code').click()
  await expect.element(button('Disagree')).toBeVisible()
  // Going back counts as a refusal just like the button, and after both nothing may have been
  // sent.
  pressBackOnSurfaces()
  await expect.element(button('Disagree')).not.toBeInTheDocument()
  expect(apiRequest).not.toHaveBeenCalled()

  await button('Get code').click()
  await button('Agree and log in').click()
  await expect.element(page.getByText('SMS code sent to +86 13812345678')).toBeVisible()
  // The agreement is remembered, and the code goes out without another press on "Get code".
  expect(readStorage('login_agreement_checked')).toBe(true)
})

test('the sixth digit signs in, and the page asked for opens anew', async () => {
  // With `reLaunch`, the target replaces the open pages instead of going on top of them.
  showLoginPopup('/pages/setting/setting', 'reLaunch')
  await button('Login with Email').click()
  await page.getByPlaceholder('Enter email').fill('ada@example.com')
  await button('Get code').click()
  // Set after the code was asked for, so that request still got the plain 200. From now on the
  // verification yields a token, and other requests yield the user.
  vi.mocked(apiRequest).mockImplementation(async ({ url }) => {
    const isLogin = url === 'api/auth/email/verify'
    const data = isLogin ? { token: 'a login' } : { user_id: 'u1', has_profile: true }
    return { code: 200, message: '', data }
  })
  // Nothing is pressed afterwards: the sixth digit must send the code, and the spaces don't count
  // as digits.
  await page.getByRole('textbox', { name: 'Enter the 6-digit code' }).fill('12 34 56')
  // Home is no longer among the open pages.
  await expect.poll(() => openPages().map(({ route }) => route)).toEqual(['pages/setting/setting'])
  expect(userInfo).toMatchObject({ isLogin: true, user_id: 'u1', token: 'a login' })
  expect([readStorage('token'), readStorage('lastLogin')]).toEqual(['a login', 'email'])
})

// The columns are the code of the answers, the popups shown and the calls of `enterTeamAgain`.
// With 200 the login still holds, so the team is entered again and no popup comes; with 401 it is
// the other way round.
test.each([
  [200, 0, 1],
  [401, 1, 0],
])(
  'who is signed in and refused is asked again only when the login has ended (%i)',
  async (code, popups, entries) => {
    // The rows share this spy, so calls from the first would count in the second.
    vi.mocked(enterTeamAgain).mockClear()
    writeLoginToken('a login')
    userInfo.isLogin = true
    vi.mocked(apiRequest).mockResolvedValue({ code, message: '', data: { user_id: 'u1' } })
    openLogin(home)
    // Both numbers are polled as one pair, so they have to be right at the same moment.
    await expect
      .poll(() => [sheets(), vi.mocked(enterTeamAgain).mock.calls.length])
      .toEqual([popups, entries])
    await closePages()
  },
)
