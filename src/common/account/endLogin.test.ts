/*
 * Follows signing out and deleting an account through to the home page, with real pages and
 * storage. Each test begins signed in on a settings page. What counts is how often the home page
 * starts, whether the user and token are gone, and whether the pending mark has been removed
 * again.
 */
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { closePages, isTopPage, openPage } from '@/platform/pages/pages'
import { readStorage, storageKeys, writeStorage } from '@/platform/storage'
import { keepDraftText } from '@/store/drafts'
import { recordingStatus } from '@/store/recording/recordingState'
import { userInfo } from '@/store/userInfo'
import { getUserInfo } from '@/store/userStore'
import { localListKey, storedUserToken } from '@/store/workspaceSession'
import { pageOf, startPages } from '@/testing/pages'
import { loseAnswer } from '@/testing/loseAnswer'
import { signIn } from '@/testing/signIn'
import { translate } from '../i18n'
import { fetchUserInfo, requestAccountDeletion } from './accountApi'
import { deleteAccount, finishSignOut, signOut } from './endLogin'

vi.mock('./accountApi', { spy: true })

/**
 * The home page calls this in its setup, so it forgets the user as in the app and counts the
 * starts at once.
 */
const starts = vi.fn<() => void>(finishSignOut)
const home = pageOf(
  '/pages/index/index',
  { setup: () => (starts(), () => 'home') },
  { isEntry: true },
)
await startPages([home, pageOf('/pages/setting/cancel', { render: () => 'settings' })])

/**
 * Must equal the key in `endLogin.ts`, which is not exported.
 */
const pendingKey = 'voxiny.pending_logout_relaunch.v1'

beforeEach(async () => {
  await signIn()
  await getUserInfo()
  await openPage('/pages/setting/cancel')
  // Signing in and opening pages may have started the home page already; only starts within the
  // test count.
  starts.mockClear()
})

test('who signs out finds the home page without them, but never while recording', async () => {
  recordingStatus.value = 'paused'
  await signOut()
  await expect.element(page.getByText(translate('home.logoutRecordingBlocked'))).toBeVisible()
  expect([userInfo.isLogin, readStorage(pendingKey)]).toEqual([true, ''])

  recordingStatus.value = 'idle'
  // The second call finds `isEnding` set, since the first sets it before it waits for anything.
  await Promise.all([signOut(), signOut()])
  expect(starts).toHaveBeenCalledOnce()
  expect([userInfo.isLogin, storedUserToken(), readStorage(pendingKey)]).toEqual([false, '', ''])
})

test('a deleted account is gone from the phone, wherever its user went meanwhile', async () => {
  const { user_id } = userInfo
  // One list outside any team and one of a team: both must go.
  writeStorage(localListKey(user_id, ''), '[]')
  writeStorage(localListKey(user_id, 'team'), '[]')
  keepDraftText(['comment', 'aud_1'], 'Not for everybody')
  const deletion = deleteAccount()
  // The mark is written once the service has agreed. `deleteAccount` then still sleeps for 1.5 s
  // and 1 s, and the pages close during that time.
  await vi.waitUntil(() => readStorage(pendingKey) === true)
  await closePages()
  await deletion
  expect(isTopPage('pages/index/index')).toBe(true)
  // `deleteAccount` also calls `finishSignOut` itself, but not through `starts`, so this one call
  // is the restarted home page.
  expect(starts).toHaveBeenCalledOnce()
  expect([userInfo.isLogin, storedUserToken(), readStorage(pendingKey)]).toEqual([false, '', ''])
  expect(storageKeys().filter((key) => key.includes(user_id))).toEqual([])
})

test('an account that the service keeps stays signed in', async () => {
  vi.mocked(requestAccountDeletion).mockResolvedValueOnce({
    code: 400,
    message: 'Not now',
    data: 0,
  })
  await deleteAccount()
  await expect.element(page.getByText('Not now')).toBeVisible()
  expect([userInfo.isLogin, readStorage(pendingKey)]).toEqual([true, ''])
})

test('an account is gone also when the answer to its deletion was lost', async () => {
  // Without an answer, `findAccountDeletion` asks for the user info, where a 401 means that the
  // deletion went through.
  loseAnswer('POST', 'api/user/delete-request')
  await deleteAccount()
  expect([userInfo.isLogin, storedUserToken(), readStorage(pendingKey)]).toEqual([false, '', ''])
})

test('after an unclear answer, another try finds the account gone', async () => {
  const answer = (code: number) => ({ code, message: '', data: null })
  // The first try ends unclear, and the user info cannot settle it either, so the token is
  // remembered as maybe deleted. The 401 of the second try counts as success only because it meets
  // that same token.
  vi.mocked(requestAccountDeletion)
    .mockResolvedValueOnce(answer(-1))
    .mockResolvedValueOnce(answer(401))
  vi.mocked(fetchUserInfo).mockResolvedValue(answer(-1))
  onTestFinished(() => void vi.mocked(fetchUserInfo).mockReset())
  await deleteAccount()
  expect(userInfo.isLogin).toBe(true)
  await deleteAccount()
  expect([userInfo.isLogin, storedUserToken()]).toEqual([false, ''])
})
