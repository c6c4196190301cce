/*
 * Gets a login token in two requests: the vendors' address hands out a code for a phone number or
 * an email, and the API exchanges that code for a token. `loginOf` only returns the token;
 * `signIn` also stores it.
 */
import { hostFor } from '@/common/hosts'
import { jsonString } from '@/common/json'
import { apiRequest } from '@/common/request'
import { writeLoginToken } from '@/store/workspaceSession'

/** The login token of somebody whom their carrier or Google vouches for: nobody reads a code for a test. */
export async function loginOf(phoneOrEmail: string): Promise<string> {
  // The '@' decides both requests: without one, a carrier code and the one-click login; with one,
  // a Google code sent as `id_token`.
  const isPhone = !phoneOrEmail.includes('@')
  const vendors = hostFor('api').replace(/api\/$/, 'vendors')
  const codes = `${vendors}/${isPhone ? 'carrier' : 'google'}/codes`
  const body = JSON.stringify({ id: phoneOrEmail })
  const { code } = await (await fetch(codes, { method: 'POST', body })).json()
  const { data } = await apiRequest({
    url: isPhone ? 'api/auth/phone/one-click' : 'api/auth/google/token/v2',
    method: 'POST',
    data: isPhone ? { token: code } : { id_token: code },
  })
  const token = jsonString(data, 'token')
  if (!token) throw new Error(`${phoneOrEmail} can't sign in`)
  return token
}

export async function signIn(phone = '13800000004') {
  writeLoginToken(await loginOf(phone))
}
