/*
 * Lets a developer sign in as other users and checks whose login the phone holds afterwards. The
 * user info is answered by the token stored at that moment, so a switch succeeds or fails as its
 * token decides. Page restarts are only counted. The developer's own login has to survive a switch
 * to a second user, and has to be gone once the borrowed one ends.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { restartAt } from '@/platform/pages/pages'
import { readStorage } from '@/platform/storage'
import { userInfo } from '@/store/userInfo'
import { getUserInfo, resetUser } from '@/store/userStore'
import { storedUserToken, writeLoginToken } from '@/store/workspaceSession'
import { showAppToast } from '../toast'
import { fetchUserInfo } from './accountApi'
import { returnToAdminAccount, switchToAccount } from './impersonation'
import { getAdminImpersonationSession, impersonation } from './impersonationSession'

vi.mock('./accountApi', { spy: true })
vi.mock('../toast', { spy: true })
vi.mock('@/platform/pages/pages', { spy: true })

/** Whose login each token is. */
const owners: Record<string, string> = { dev: 'u-dev', ada: 'u-ada', bob: 'u-bob' }

beforeEach(async () => {
  vi.mocked(restartAt).mockReset().mockResolvedValue(true)
  vi.mocked(showAppToast).mockReset()
  vi.mocked(fetchUserInfo).mockImplementation(async () => {
    // A token without an owner gets a 401, as an expired login would.
    const user_id = owners[storedUserToken()]
    return user_id
      ? { code: 200, message: '', data: { user_id } }
      : { code: 401, message: '', data: null }
  })
  // Also drops a session that an earlier test has left behind.
  resetUser()
  writeLoginToken('dev')
  await getUserInfo()
})

const lastToast = () => vi.mocked(showAppToast).mock.lastCall?.[0].title

test('a developer signs in as others, and back as themselves', async () => {
  await switchToAccount('ada', 'u-ada')
  // Switching on from Ada must keep the developer as the one to return to, not Ada.
  await switchToAccount('bob', 'u-bob')
  expect(userInfo).toMatchObject({ isLogin: true, user_id: 'u-bob' })
  expect(getAdminImpersonationSession()).toEqual({
    adminToken: 'dev',
    adminUserId: 'u-dev',
    targetUserId: 'u-bob',
  })
  await returnToAdminAccount()
  expect([lastToast(), userInfo.user_id, storedUserToken()]).toEqual([
    '已返回原账号',
    'u-dev',
    'dev',
  ])
  expect(getAdminImpersonationSession()).toBeUndefined()
  // Two switches and the way back restart the app once each. The call below finds no session and
  // only shows a toast.
  expect(restartAt).toHaveBeenCalledTimes(3)
  await returnToAdminAccount()
  expect(lastToast()).toBe('原账号登录缓存不存在')
})

// `nobody` has no owner and is refused; `bob` is a valid login, but of `u-bob` where `u-ada` was
// asked for.
test.each([
  ['refused', 'nobody'],
  ["somebody else's", 'bob'],
])('a login that is %s leaves the developer where they were', async (_, token) => {
  await switchToAccount(token, 'u-ada')
  expect([lastToast(), userInfo.user_id, storedUserToken()]).toEqual(['切换失败', 'u-dev', 'dev'])
  expect(impersonation.value).toBeUndefined()
  expect(restartAt).not.toHaveBeenCalled()
})

test.each([
  ['expires', async () => void (delete owners.ada, await getUserInfo())],
  ['ends on the phone', async () => resetUser()],
  ['gives way to another', async () => writeLoginToken('bob')],
])("the developer's login goes when the other one %s", async (_, end) => {
  await switchToAccount('ada', 'u-ada')
  // Proves that the developer's token was stored, so that the empty value below means it was
  // removed.
  expect(String(readStorage('voxiny.admin_impersonation.session.v1'))).toContain('dev')
  await end()
  expect(readStorage('voxiny.admin_impersonation.session.v1')).toBe('')
  expect(impersonation.value).toBeUndefined()
  // The first case deletes this entry, and `beforeEach` does not bring it back for the next ones.
  owners.ada = 'u-ada'
})
