/*
 * Checks how the user in memory, the stored copy and the login token change together when the
 * service confirms, refuses, answers late or stays silent. The setup gives each test a new login
 * and a working network; spies script the service's answers while the store itself runs for real.
 * Assertions look at both `userInfo` and the phone's storage, because `getUserInfo` restores the
 * first from the second before it asks.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { fetchUserInfo } from '@/common/account/accountApi'
import { translate } from '@/common/i18n'
import { apiRequest } from '@/common/request'
import { isConnected } from '@/platform/plugins/ts-networkInfo'
import { readStorage, writeStorage } from '@/platform/storage'
import { startInProgress } from './recording/recordingState'
import { accountRevision, userInfo } from './userInfo'
import {
  getUserInfo,
  noteProfileChange,
  refreshUser,
  repeatPushRegistration,
  resetUser,
  updatePushClientId,
} from './userStore'
import { writeLoginToken } from './workspaceSession'

vi.mock('@/common/account/accountApi', { spy: true })
vi.mock('@/common/request', { spy: true })
vi.mock('@/platform/plugins/ts-networkInfo', { spy: true })

const profile = { user_id: 'u1', nickname: 'Ada', has_profile: false, unknown: 'kept' }
const confirmed = { code: 200, message: '', data: profile }

// `resetUser` removes the stored token, so the login is written after it. `isConnected` is set
// each time because the first test leaves it false.
beforeEach(() => {
  resetUser()
  vi.mocked(fetchUserInfo).mockReset()
  vi.mocked(isConnected).mockReturnValue(true)
  writeLoginToken('a login')
})

test('the service confirms the user, whom the phone then knows offline', async () => {
  vi.mocked(fetchUserInfo).mockResolvedValue(confirmed)
  expect(await getUserInfo()).toEqual({ has_profile: true })
  expect(JSON.parse(String(readStorage('info')))).toEqual(profile)

  // Blanks the memory alone: `resetUser` would also delete the token and `info`, from which the
  // offline restore signs the user in.
  Object.assign(userInfo, { isLogin: false, user_id: '', nickname: '' })
  vi.mocked(isConnected).mockReturnValue(false)
  expect(await getUserInfo()).toEqual({ has_profile: false })
  expect(userInfo).toMatchObject({ isLogin: true, user_id: 'u1', nickname: 'Ada', status: 1 })
  expect(fetchUserInfo).toHaveBeenCalledOnce()
})

test('a new name stays although the service falls silent right after it', async () => {
  vi.mocked(fetchUserInfo).mockResolvedValueOnce(confirmed)
  await getUserInfo()
  noteProfileChange({ nickname: 'Bea' })
  // Code -1 is neither 401 nor 200, so the answer changes nothing. `info` has been restored by
  // then: were the new name not stored as well, "Ada" would be back.
  vi.mocked(fetchUserInfo).mockResolvedValue({ code: -1, message: '', data: null })
  await getUserInfo()
  expect(userInfo).toMatchObject({ isLogin: true, user_id: 'u1', nickname: 'Bea' })
})

test('a login that the service refuses ends, and the user is told', async () => {
  writeStorage('info', JSON.stringify(profile))
  // Read after the setup, whose `resetUser` raises it too. The watcher on the token clears the
  // user without counting, so the refusal adds exactly 1.
  const revision = accountRevision.value
  expect(await getUserInfo()).toEqual({ has_profile: false })
  await expect.element(page.getByText(translate('login.sessionExpired'))).toBeVisible()
  expect(userInfo).toMatchObject({ isLogin: false, token: '', user_id: '' })
  expect([readStorage('token'), readStorage('info')]).toEqual(['', ''])
  expect(accountRevision.value).toBe(revision + 1)
})

test('under a new login nobody sees the person before, also when the service is silent', async () => {
  vi.mocked(fetchUserInfo).mockResolvedValueOnce(confirmed)
  await getUserInfo()
  expect(userInfo).toMatchObject({ isLogin: true, nickname: 'Ada', token: 'a login' })

  // The store's watcher runs synchronously, so `info` is gone before the next `getUserInfo` could
  // restore Ada from it.
  writeLoginToken('another login')
  vi.mocked(fetchUserInfo).mockResolvedValue({ code: -1, message: '', data: null })
  await getUserInfo()
  expect(userInfo).toMatchObject({ isLogin: false, nickname: '', token: 'another login' })
  expect(readStorage('info')).toBe('')
})

test.each([401, 200])(
  'an answer for the login before (%i) leaves the new one alone',
  async (code) => {
    // The login changes during the request, so the token no longer matches the one that asked.
    // Otherwise 401 would remove the new login, and 200 would sign Ada in under it.
    vi.mocked(fetchUserInfo).mockImplementation(async () => {
      writeLoginToken('another login')
      return { ...confirmed, code }
    })
    await getUserInfo()
    expect(readStorage('token')).toBe('another login')
    expect(userInfo.isLogin).toBe(false)
  },
)

test('who comes back learns what changed on other phones, but nobody is signed out while they record or begin to', async () => {
  vi.mocked(fetchUserInfo).mockResolvedValueOnce(confirmed)
  await getUserInfo()
  vi.mocked(fetchUserInfo).mockResolvedValueOnce({
    ...confirmed,
    data: { ...profile, nickname: 'Bea' },
  })
  await refreshUser()
  expect(userInfo.nickname).toBe('Bea')

  // Recording begins inside the request: the check before asking passes, the one after the answer
  // fails, and the 401 is dropped.
  vi.mocked(fetchUserInfo).mockImplementation(async () => {
    startInProgress.value = true
    return { code: 401, message: '', data: null }
  })
  await refreshUser()
  expect(userInfo.isLogin).toBe(true)
  // The setup doesn't clear this flag, and while it is true `refreshUser` returns without asking.
  startInProgress.value = false
  vi.mocked(fetchUserInfo).mockResolvedValue({ code: 401, message: '', data: null })
  await refreshUser()
  expect(userInfo.isLogin).toBe(false)
})

test('an unreadable stored user and a silent service leave the login for the next try', async () => {
  writeStorage('info', '{"user_id":')
  vi.mocked(fetchUserInfo).mockResolvedValue({ code: -1, message: 'request:fail', data: null })
  expect(await getUserInfo()).toEqual({ has_profile: false })
  expect(userInfo.isLogin).toBe(false)
  expect(readStorage('token')).toBe('a login')
})

test('a registration for pushes that got lost is repeated, but only that', async () => {
  const answer = (code: number) => ({ code, message: '', data: null })
  vi.mocked(apiRequest).mockReset()
  vi.mocked(apiRequest).mockResolvedValueOnce(answer(-1)).mockResolvedValueOnce(answer(200))
  await updatePushClientId()
  // The -1 left the pending flag set, so this sends again, unawaited, and the 200 clears it. The
  // next call finds no flag, hence two requests in total.
  repeatPushRegistration()
  await vi.waitFor(() => expect(readStorage('push_registration_pending')).toBe(''))
  repeatPushRegistration()
  expect(apiRequest).toHaveBeenCalledTimes(2)
})
