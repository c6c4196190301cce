import { hostFor } from '@/common/hosts'
import { apiRequest } from '@/common/request'
import { writeLoginToken } from '@/store/workspaceSession'

/** Signs a sample person in, through their carrier: nobody reads a code for a test. */
export async function signIn(phone = '13800000004') {
  const codes = hostFor('api').replace(/api\/$/, 'vendors/carrier/codes')
  const answer = await fetch(codes, { method: 'POST', body: JSON.stringify({ id: phone }) })
  const { code: token } = await answer.json()
  const url = 'api/auth/phone/one-click'
  const { data } = await apiRequest({ url, method: 'POST', data: { token } })
  writeLoginToken((data as { token: string }).token)
}
