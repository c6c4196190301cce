import { randomInt } from 'node:crypto'
import { accountOfOwner } from '../accounts.ts'
import { publicApi } from '../api.ts'
import { refuse } from '../envelope.ts'
import { texts } from '../json.ts'
import type { Message } from '../messages.ts'
import { isSigned, sign } from '../signatures.ts'
import { makeLoginToken } from '../tokens.ts'
import { table, type World } from '../world.ts'

interface SentCode {
  /** The phone number or e-mail address that it went to. */
  id: string
  /** Proves the code without keeping it. */
  signature: string
  sentAt: number
  triesLeft: number
}

const sentCodes = table<SentCode>('sentCodes')
const secondsValid = 300
const secondsBetween = 60
const tries = 5

publicApi.post('/api/auth/phone/send', ({ world, body }) => {
  const { phone, area_code } = texts(body, 'phone', 'area_code')
  const isMobile = area_code === '86' && /^1[3-9]\d{9}$/.test(phone)
  return isMobile ? sendCode(world, phone) : refuse(400, notAPhone)
})

publicApi.post('/api/auth/phone/login', ({ world, body }) => {
  const { phone, code } = texts(body, 'phone', 'code')
  return refuseWrongCode(world, phone, code) ?? signIn(world, 'phone', phone)
})

publicApi.post('/api/auth/email/send', ({ world, body }) => {
  const email = texts(body, 'email').email.toLowerCase()
  const isEmail = /^[\w.%+-]+@[a-z\d.-]+\.[a-z]{2,}$/.test(email)
  return isEmail ? sendCode(world, email) : refuse(400, notAnEmail)
})

publicApi.post('/api/auth/email/verify', ({ world, body }) => {
  const { email, code } = texts(body, 'email', 'code')
  const owned = email.toLowerCase()
  return refuseWrongCode(world, owned, code) ?? signIn(world, 'email', owned)
})

function signIn(world: World, kind: 'phone' | 'email', owned: string) {
  const { token } = makeLoginToken(world, accountOfOwner(world, kind, owned))
  return { token }
}

function sendCode(world: World, recipient: string) {
  const codes = sentCodes(world)
  for (const { id, sentAt } of codes.all()) {
    if (secondsSince(sentAt) >= secondsValid) codes.remove(id)
  }
  const last = codes.get(recipient)
  const retry_after = last ? Math.ceil(secondsBetween - secondsSince(last.sentAt)) : 0
  if (retry_after > 0) return refuse(429, tooSoon, { retry_after })

  const code = String(randomInt(1_000_000)).padStart(6, '0')
  const signature = sign(world, 'code', recipient, code)
  codes.put({ id: recipient, signature, sentAt: Date.now(), triesLeft: tries })
  world.tell(`Code for ${recipient}: ${code}`)
  return { expires_in: secondsValid, retry_after: secondsBetween }
}

/** Uses a code up, unless it is not the right one. */
function refuseWrongCode(world: World, recipient: string, code: string) {
  const codes = sentCodes(world)
  const sent = codes.get(recipient)
  if (!sent || secondsSince(sent.sentAt) >= secondsValid) return refuse(400, expired)
  if (sent.triesLeft === 0) return refuse(429, tooManyTries)
  if (!isSigned(world, sent.signature, 'code', recipient, code)) {
    codes.put({ ...sent, triesLeft: sent.triesLeft - 1 })
    return refuse(400, wrong)
  }
  codes.remove(recipient)
  return undefined
}

function secondsSince(time: number) {
  return (Date.now() - time) / 1000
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

const tooSoon: Message = {
  'zh-CN': '验证码已发送，请稍后再获取',
  'zh-TW': '驗證碼已發送，請稍後再取得',
  'en-US': 'A code was just sent. Please wait before asking for another one.',
  'ja-JP': '認証コードは送信済みです。しばらくしてからもう一度お試しください。',
}

const expired: Message = {
  'zh-CN': '验证码已失效，请重新获取',
  'zh-TW': '驗證碼已失效，請重新取得',
  'en-US': 'This code has expired. Please get a new one.',
  'ja-JP': '認証コードの有効期限が切れています。新しいコードを取得してください。',
}

const wrong: Message = {
  'zh-CN': '验证码错误',
  'zh-TW': '驗證碼錯誤',
  'en-US': 'Wrong code',
  'ja-JP': '認証コードが正しくありません',
}

const tooManyTries: Message = {
  'zh-CN': '验证码错误次数过多，请重新获取',
  'zh-TW': '驗證碼錯誤次數過多，請重新取得',
  'en-US': 'Too many wrong codes. Please get a new one.',
  'ja-JP': '入力回数の上限を超えました。新しいコードを取得してください。',
}
