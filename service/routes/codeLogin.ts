import { accountOfOwner } from '../accounts.ts'
import { publicApi } from '../api.ts'
import { refuse } from '../envelope.ts'
import { texts } from '../json.ts'
import type { Message } from '../messages.ts'
import { refuseWrongCode, sendCode } from '../oneTimeCodes.ts'
import { makeLoginToken } from '../tokens.ts'
import type { World } from '../world.ts'

publicApi.post('/api/auth/phone/send', ({ world, body }) => {
  const { phone, area_code } = texts(body, 'phone', 'area_code')
  const isMobile = area_code === '86' && /^1[3-9]\d{9}$/.test(phone)
  return isMobile ? sendCode(world, phone) : refuse(400, notAPhone)
})

publicApi.post('/api/auth/phone/login', ({ world, body }) => {
  const { phone, code } = texts(body, 'phone', 'code')
  return signIn(world, 'phone', phone, code)
})

publicApi.post('/api/auth/email/send', ({ world, body }) => {
  const email = texts(body, 'email').email.toLowerCase()
  const isEmail = /^[\w.%+-]+@[a-z\d.-]+\.[a-z]{2,}$/.test(email)
  return isEmail ? sendCode(world, email) : refuse(400, notAnEmail)
})

publicApi.post('/api/auth/email/verify', ({ world, body }) => {
  const { email, code } = texts(body, 'email', 'code')
  return signIn(world, 'email', email.toLowerCase(), code)
})

function signIn(world: World, kind: 'phone' | 'email', address: string, code: string) {
  const refusal = refuseWrongCode(world, address, code)
  if (refusal) return refusal
  const { token } = makeLoginToken(world, accountOfOwner(world, kind, address))
  return { token }
}

const notAPhone: Message = {
  'zh-CN': '请输入正确的手机号',
  'zh-TW': '請輸入正確的手機號碼',
  'en-US': 'Enter a valid phone number',
  'ja-JP': '正しい電話番号を入力してください',
}

const notAnEmail: Message = {
  'zh-CN': '请输入正确的邮箱地址',
  'zh-TW': '請輸入正確的電子郵件地址',
  'en-US': 'Enter a valid email address',
  'ja-JP': '正しいメールアドレスを入力してください',
}
