import type { Context } from 'hono'
import { getCookie, setCookie } from 'hono/cookie'
import type { IncomingMessage } from 'node:http'
import { accounts } from '../data/accounts.ts'
import {
  endQrLogin,
  findQrLogin,
  isQrLoginOver,
  startQrLogin,
  ticketOf,
  type QrLogin,
} from '../data/qrLogins.ts'
import { endToken, makeLoginToken, readAsker } from '../data/tokens.ts'
import { hosts, type Visit } from '../hosts.ts'
import { localeOfBrowser } from '../locale.ts'
import { Refusal } from '../refusals.ts'
import { codePage, endedPage, scannedPage, signedInPage } from '../website/signInPage.ts'

/**
 * A page of the website that people sign in to with the app's scanner. Its browser keeps a secret
 * until somebody confirms, and then the login: the page itself runs without an origin, can read
 * neither, and learns what happens by loading itself anew.
 */
hosts.website.get('/sign-in', (c) => {
  const { world } = c.env
  const locale = localeOfBrowser(c.env)
  const kept = getCookie(c, cookie) ?? ''
  const asker = readAsker(world, `Bearer ${kept}`, { method: 'GET', path: '/' })
  if (!(asker instanceof Refusal)) return c.html(signedInPage(c.env, locale, asker.account))

  const login = findQrLogin(world, ticketOf(kept))
  if (!login) {
    const secret = startQrLogin(c.env, browserOf(c.env))
    keep(c, secret)
    return c.html(codePage(c.env, locale, ticketOf(secret)))
  }
  if (login.state === 'cancelled' || isQrLoginOver(login)) {
    // The page stays as it is now. Whoever loads it anew gets another code.
    endQrLogin(world, login)
    return c.html(endedPage(locale, login.state === 'cancelled'))
  }
  if (login.state === 'shown') return c.html(codePage(c.env, locale, ticketOf(kept)))
  const account = login.state === 'confirmed' && accounts(world).get(login.account)
  if (!account) return c.html(scannedPage(locale))
  keep(c, makeLoginToken(world, account).token)
  return c.html(signedInPage(c.env, locale, account))
})

hosts.website.get('/sign-in/end', (c) => {
  endToken(c.env.world, `Bearer ${getCookie(c, cookie)}`)
  return c.redirect('../sign-in')
})

const cookie = 'login'

/**
 * No script can read it, and the browser sends it to this page only. "Strict" would keep it from the
 * page itself, too: without an origin, it counts as another site.
 */
function keep(c: Context<{ Bindings: Visit }>, value: string) {
  setCookie(c, cookie, value, {
    path: new URL(c.req.url).pathname,
    httpOnly: true,
    sameSite: 'Lax',
  })
}

function browserOf({ incoming }: Visit): QrLogin['device'] {
  const ip = incoming.socket.remoteAddress ?? ''
  return { brand: nameOf(browsers, incoming), model: nameOf(systems, incoming), ip }
}

/** The first that fits: browsers call themselves by the names of others, too. */
const browsers = { Edg: 'Edge', Firefox: 'Firefox', Chrome: 'Chrome', Safari: 'Safari' }
const systems = {
  Android: 'Android',
  iPhone: 'iPhone',
  Windows: 'Windows',
  Mac: 'Mac',
  Linux: 'Linux',
}

function nameOf(names: Record<string, string>, { headers }: IncomingMessage) {
  const agent = headers['user-agent'] ?? ''
  return Object.entries(names).find(([sign]) => agent.includes(sign))?.[1] ?? ''
}
