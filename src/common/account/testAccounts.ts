import { showActionSheet } from '@/platform/surfaces/actionSheet'
import { hideLoading, showLoading } from '@/platform/surfaces/loading'
import { storedUserToken } from '@/store/workspaceSession'
import { failureText } from '../failureText'
import { coerceObject, coerceString, listOf, recordOf } from '../json'
import type { ApiResponse } from '../request'
import { showAppToast } from '../toast'
import { idText } from '../types/ids'
import { loginWithToken, requestImpersonationToken } from './accountApi'
import { switchToAccount } from './impersonation'

const readTestUsers = listOf(recordOf({ id: idText, note: coerceString }))

/** Signs a developer in as the user of this id. */
export async function signInAsUser(text: string) {
  const userId = text.trim()
  if (!userId) {
    showAppToast({ title: '请输入目标 UUID' })
    return
  }
  showLoading({ title: '切换中...' })
  const answer = await requestImpersonationToken(userId)
  hideLoading()
  await switchWith(answer, idText(coerceObject(answer.data).user_id) || userId)
}

/** Lets a developer pick one of the accounts to test with. */
export async function chooseTestAccount() {
  const token = storedUserToken()
  showLoading()
  const answer = await loginWithToken({ token })
  hideLoading()
  if (answer.code !== 200 || !answer.data) {
    showAppToast({ title: failureText(answer) })
    return
  }
  const users = readTestUsers(coerceObject(answer.data).test_users)
  if (users.length === 0) {
    showAppToast({ title: '暂无可用测试账户' })
    return
  }
  const items = users.map(({ id, note }) => `${note}（${id}）`)
  const user = users[await showActionSheet({ items }).picked]
  if (!user) return
  const login = await loginWithToken({ token, target_user_id: user.id })
  await switchWith(login, idText(coerceObject(login.data).target_user_id) || user.id)
}

async function switchWith(answer: ApiResponse, userId: string) {
  const isAllowed = answer.code === 200
  const token = coerceString(coerceObject(answer.data).token)
  if (isAllowed && token) await switchToAccount(token, userId)
  else showAppToast({ title: (!isAllowed && failureText(answer)) || '切换失败' })
}
