import { restartAt } from '@/platform/pages/pages'
import { sleep } from '@/platform/sleep'
import { hideLoading, showLoading } from '@/platform/surfaces/loading'
import { userInfo } from '@/store/userInfo'
import { initUserList } from '@/store/userListStore'
import { getUserInfo } from '@/store/userStore'
import { storedUserToken, writeLoginToken } from '@/store/workspaceSession'
import { showAppToast } from '../toast'
import { impersonation, isWhole, startImpersonation } from './impersonationSession'

/** Signs a developer in as somebody else. The way back is kept as long as that login lasts. */
export async function switchToAccount(token: string, targetUserId: string) {
  const { adminToken, adminUserId } = impersonation.value ?? {
    adminToken: storedUserToken(),
    adminUserId: userInfo.user_id,
  }
  const session = { adminToken, adminUserId, targetUserId }
  if (!isWhole(session)) {
    showAppToast({ title: '保存原账号失败' })
    return
  }
  showLoading({ title: '切换中...' })
  const isThere = await signInAs(token, targetUserId, () => startImpersonation(session))
  if (!isThere) await signInAs(adminToken, adminUserId)
  hideLoading()
  showAppToast({ title: isThere ? '切换成功' : '切换失败' })
  if (isThere) await restartSoon()
}

export async function returnToAdminAccount() {
  const session = impersonation.value
  if (!session) {
    showAppToast({ title: '原账号登录缓存不存在' })
    return
  }
  showLoading({ title: '切换中...' })
  const isBack = await signInAs(session.adminToken, session.adminUserId)
  hideLoading()
  showAppToast({ title: isBack ? '已返回原账号' : '返回失败' })
  await restartSoon()
}

/** Whether the service confirms that the token is this user's. */
async function signInAs(token: string, userId: string, onTokenStored = () => {}) {
  writeLoginToken(token)
  // Any other login ends the impersonation, so it begins with the new one.
  onTokenStored()
  await getUserInfo().catch(() => {})
  const isThere = userInfo.isLogin && userInfo.user_id === userId
  if (isThere) void initUserList()
  return isThere
}

/** Leaves time to read the toast. */
async function restartSoon() {
  await sleep(600)
  await restartAt('/pages/index/index')
}
