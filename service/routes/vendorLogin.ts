/*
 * Trades a single-use code of the carrier or of Google for a login token. Taking the ticket yields
 * the phone number or e-mail address behind it, and the token is made for that owner's account.
 */
import { publicApi } from '../api.ts'
import { accountOfOwner } from '../data/accounts.ts'
import { takeTicket } from '../data/tickets.ts'
import { makeLoginToken } from '../data/tokens.ts'
import { texts } from '../json.ts'
import { refuse } from '../refusals.ts'

/** The carrier vouches for the phone number of the SIM card. */
publicApi.post('/api/auth/phone/one-click', ({ world, body }) => {
  const phone = takeTicket(world, 'carrier', texts(body, 'token').token)
  if (!phone) return notConfirmed
  return { token: makeLoginToken(world, accountOfOwner(world, 'phone', phone)).token }
})

publicApi.post('/api/auth/google/token/v2', ({ world, body }) => {
  const email = takeTicket(world, 'google', texts(body, 'id_token').id_token)
  if (!email) return notConfirmed
  return { token: makeLoginToken(world, accountOfOwner(world, 'email', email)).token }
})

/**
 * Can stand below the handlers, as they read it only when a request comes.
 */
const notConfirmed = refuse(400, [
  '登录授权已失效，请重新登录',
  '登入授權已失效，請重新登入',
  'This sign-in has expired. Please try again.',
  'ログインの認証の有効期限が切れました。もう一度お試しください。',
])
