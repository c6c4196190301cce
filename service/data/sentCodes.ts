import { randomInt } from 'node:crypto'
import type { Text } from '../../src/texts.ts'
import { refuse } from '../refusals.ts'
import { table, type World } from '../world.ts'
import { isSigned, sign } from './signatures.ts'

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

export function isPhone(text: string) {
  return /^1[3-9]\d{9}$/.test(text)
}

export function isEmail(text: string) {
  return /^[\w.%+-]+@[a-z\d.-]+\.[a-z]{2,}$/.test(text)
}

export function sendCode(world: World, recipient: string) {
  const codes = sentCodes(world)
  codes.removeWhere(({ sentAt }) => secondsSince(sentAt) >= secondsValid)
  const last = codes.get(recipient)
  const retry_after = last ? Math.ceil(secondsBetween - secondsSince(last.sentAt)) : 0
  if (retry_after > 0) return refuse(429, tooSoon, { retry_after })

  const code = String(randomInt(1_000_000)).padStart(6, '0')
  const signature = sign(world, 'code', recipient, code)
  codes.put({ id: recipient, signature, sentAt: Date.now(), triesLeft: tries })
  world.tell(`Code for ${recipient}: ${code}`)
  return { expires_in: secondsValid, retry_after: secondsBetween }
}

/** Uses a code up, unless it is not the right one: then it gives the refusal. */
export function checkCode(world: World, recipient: string, code: string) {
  const codes = sentCodes(world)
  const sent = codes.get(recipient)
  if (!sent || secondsSince(sent.sentAt) >= secondsValid) return expired
  if (sent.triesLeft === 0) return tooManyTries
  if (!isSigned(world, sent.signature, 'code', recipient, code)) {
    codes.put({ ...sent, triesLeft: sent.triesLeft - 1 })
    return wrong
  }
  codes.remove(recipient)
  return undefined
}

/** A time to come counts as gone: else a clock that was set back would make people wait for it. */
function secondsSince(time: number) {
  return Math.abs(Date.now() - time) / 1000
}

const tooSoon: Text = [
  '验证码已发送，请稍后再获取',
  '驗證碼已發送，請稍後再取得',
  'A code was just sent. Please wait before asking for another one.',
  '認証コードは送信済みです。しばらくしてからもう一度お試しください。',
]

const expired = refuse(400, [
  '验证码已失效，请重新获取',
  '驗證碼已失效，請重新取得',
  'This code has expired. Please get a new one.',
  '認証コードの有効期限が切れています。新しいコードを取得してください。',
])

const wrong = refuse(400, [
  '验证码错误',
  '驗證碼錯誤',
  'Wrong code',
  '認証コードが正しくありません',
])

const tooManyTries = refuse(429, [
  '验证码错误次数过多，请重新获取',
  '驗證碼錯誤次數過多，請重新取得',
  'Too many wrong codes. Please get a new one.',
  '入力回数の上限を超えました。新しいコードを取得してください。',
])

/** To whoever asks for a code, or brings one. */
export const notAPhone = refuse(400, [
  '请输入正确的手机号',
  '請輸入正確的手機號碼',
  'Enter a valid phone number',
  '正しい電話番号を入力してください',
])
