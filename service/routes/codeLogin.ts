/*
 * Signs people in without a password: one route sends a code to a phone number or e-mail address,
 * another takes the code and returns a login token. Each address is checked for its form before
 * anything is sent or compared.
 */
import { publicApi } from '../api.ts'
import { accountOfOwner } from '../data/accounts.ts'
import { checkCode, isEmail, isPhone, notAPhone, sendCode } from '../data/sentCodes.ts'
import { makeLoginToken } from '../data/tokens.ts'
import { texts } from '../json.ts'
import { refuse } from '../refusals.ts'
import type { World } from '../world.ts'

publicApi.post('/api/auth/phone/send', ({ world, body }) => {
  const { phone, area_code } = texts(body, 'phone', 'area_code')
  return area_code === '86' && isPhone(phone) ? sendCode(world, phone) : notAPhone
})

publicApi.post('/api/auth/phone/login', ({ world, body }) => {
  const { phone, code } = texts(body, 'phone', 'code')
  return isPhone(phone) ? signIn(world, 'phone', phone, code) : notAPhone
})

publicApi.post('/api/auth/email/send', ({ world, body }) => {
  // Codes and accounts are looked up by address, so the case is lowered here and in the verify
  // route alike.
  const email = texts(body, 'email').email.toLowerCase()
  return isEmail(email) ? sendCode(world, email) : notAnEmail
})

publicApi.post('/api/auth/email/verify', ({ world, body }) => {
  const { email, code } = texts(body, 'email', 'code')
  const address = email.toLowerCase()
  return isEmail(address) ? signIn(world, 'email', address, code) : notAnEmail
})

function signIn(world: World, kind: 'phone' | 'email', address: string, code: string) {
  // The account is looked up only once the code is accepted; a refusal goes back unchanged.
  const refusal = checkCode(world, address, code)
  if (refusal) return refusal
  const { token } = makeLoginToken(world, accountOfOwner(world, kind, address))
  return { token }
}

const notAnEmail = refuse(400, [
  '请输入正确的邮箱地址',
  '請輸入正確的電子郵件地址',
  'Enter a valid email address',
  '正しいメールアドレスを入力してください',
])
