/*
 * Leads a WeChat user from a login ticket to a login token, in two or three requests. What is
 * known between them is kept in tickets of different kinds: "wechat-login" opens the attempt,
 * "wechat" carries the id that the vendor confirmed, and "wechat-binding" hands this id on to the
 * request that names a phone number. Refusals carry an error name beside the message.
 */
import type { Text } from '../../src/texts.ts'
import { publicApi } from '../api.ts'
import { accountOfOwner, findAccount, noteLogin } from '../data/accounts.ts'
import { checkCode, isPhone, notAPhone } from '../data/sentCodes.ts'
import { makeTicket, readTicket, takeTicket } from '../data/tickets.ts'
import { makeLoginToken } from '../data/tokens.ts'
import { texts } from '../json.ts'
import { refusals, refuse } from '../refusals.ts'

/**
 * Signing in with WeChat: the app fetches a ticket, lets WeChat confirm who its user is, and trades
 * both for a login token. People without a phone number have to name one first.
 */
publicApi.get('/api/auth/oauth/login', ({ world, query: { provider } }) =>
  provider === 'wechat' ? { login_ticket: makeTicket(world, 'wechat-login') } : refusals.invalid,
)

publicApi.post('/api/auth/wechat/app/login', ({ world, body }) => {
  const { code, login_ticket } = texts(body, 'code', 'login_ticket')
  // This ticket was made without a value, so only undefined counts as missing. It is used up even
  // if the code then turns out to be wrong, and the app has to start again.
  if (takeTicket(world, 'wechat-login', login_ticket) === undefined) {
    return refuseWechat('WECHAT_STATE_INVALID', startAgain)
  }
  const wechat = takeTicket(world, 'wechat', code)
  if (!wechat) return refuseWechat('WECHAT_CODE_INVALID', startAgain)

  // An account with this WeChat id but an empty phone doesn't count yet: its user is asked for a
  // number, too.
  const account = findAccount(world, (one) => one.wechat === wechat && one.phone !== '')
  if (!account) {
    return { need_bind_phone: true, bind_ticket: makeTicket(world, 'wechat-binding', wechat) }
  }
  const { token } = makeLoginToken(world, noteLogin(world, account))
  return { need_bind_phone: false, token }
})

publicApi.post('/api/auth/wechat/phone/bind', ({ world, body }) => {
  const { bind_ticket, area_code, phone, code } = texts(
    body,
    'bind_ticket',
    'area_code',
    'phone',
    'code',
  )
  // Only read, not taken: after a wrong number or code, people can try again with the same ticket.
  const wechat = readTicket(world, 'wechat-binding', bind_ticket)
  if (!wechat) return refuseWechat('WECHAT_PHONE_TICKET_INVALID', startAgain)
  if (area_code !== '86' || !isPhone(phone))
    return refuseWechat('WECHAT_PHONE_INVALID', notAPhone.message)

  const refusal = checkCode(world, phone, code)
  if (refusal) {
    // Status and message stay those of checkCode; only the error name is chosen here, by whether
    // the status is 429.
    const isLimit = refusal.code === 429
    const error = isLimit ? 'WECHAT_RATE_LIMITED' : 'WECHAT_PHONE_CODE_INVALID'
    return refuse(refusal.code, refusal.message, { error })
  }
  // Else a WeChat account could take over what belongs to whoever had the number before.
  if (findAccount(world, (one) => one.phone === phone)) {
    return refuseWechat('WECHAT_BINDING_CONFLICT', taken)
  }

  // All checks have passed, so the ticket is used up now and can't bind a second number.
  takeTicket(world, 'wechat-binding', bind_ticket)
  // An account that has this WeChat id already is preferred and gets the number. With both set,
  // the next login finds it without asking for a phone.
  const account =
    findAccount(world, (one) => one.wechat === wechat) ?? accountOfOwner(world, 'phone', phone)
  return { token: makeLoginToken(world, noteLogin(world, { ...account, phone, wechat })).token }
})

function refuseWechat(error: string, message: Text) {
  return refuse(400, message, { error })
}

const startAgain: Text = [
  '微信登录已失效，请重新登录',
  '微信登入已失效，請重新登入',
  'This WeChat sign-in has expired. Please sign in again.',
  'WeChat ログインの有効期限が切れました。もう一度ログインしてください。',
]

const taken: Text = [
  '该手机号已绑定其他账号',
  '該手機號碼已綁定其他帳號',
  'This phone number is already linked to another account',
  'この電話番号はすでに別のアカウントに連携されています',
]
