import { createHash, randomBytes, randomInt } from 'node:crypto'
import type { Visit } from '../hosts.ts'
import { table, type World } from '../world.ts'

/** A browser that shows a code, so that somebody signs it in with their phone. */
export interface QrLogin {
  /** The hash of its ticket: nobody can sign in with what is saved. */
  id: string
  environment: 'prod' | 'test'
  device: { brand: string; model: string; ip: string }
  /** Six digits. */
  verificationCode: string
  state: 'shown' | 'scanned' | 'confirmed' | 'cancelled'
  /** Whose phone read the code, or "". */
  account: string
  createdAt: number
  /** When the state became what it is. */
  changedAt: number
}

const qrLogins = table<QrLogin>('qrLogins')
const lifetime = 2 * 60 * 1000
const hour = 60 * 60 * 1000

/** Where a code is good: people have an account for each region, and apps use one environment. */
export function deploymentOf({ world, isTestHost }: Pick<Visit, 'world' | 'isTestHost'>) {
  return {
    region: world.region === 'mainland' ? 'cn' : 'hk',
    environment: isTestHost ? 'test' : 'prod',
  } as const
}

/** Gives the secret by which the browser, and nobody who sees its code, gets the login. */
export function startQrLogin(visit: Visit, device: QrLogin['device']) {
  const { world } = visit
  const now = Date.now()
  qrLogins(world).removeWhere(({ changedAt }) => Math.abs(now - changedAt) > hour)
  const secret = randomBytes(32).toString('base64url')
  qrLogins(world).put({
    id: hash(ticketOf(secret)),
    environment: deploymentOf(visit).environment,
    device,
    verificationCode: String(randomInt(1_000_000)).padStart(6, '0'),
    state: 'shown',
    account: '',
    createdAt: now,
    changedAt: now,
  })
  return secret
}

/** What the code holds. It follows from the secret, but doesn't tell it. */
export function ticketOf(secret: string) {
  return hash(`ticket ${secret}`)
}

/** Also finds those that ended a while ago. */
export function findQrLogin(world: World, ticket: string) {
  return qrLogins(world).get(hash(ticket))
}

/** Each step gives people the full time for the next one. */
export function isQrLoginOver({ changedAt }: QrLogin) {
  return Math.abs(Date.now() - changedAt) >= lifetime
}

export function changeQrLogin(
  world: World,
  login: QrLogin,
  state: QrLogin['state'],
  account: string,
) {
  qrLogins(world).put({ ...login, state, account, changedAt: Date.now() })
}

export function endQrLogin(world: World, { id }: QrLogin) {
  qrLogins(world).remove(id)
}

function hash(text: string) {
  return createHash('sha256').update(text).digest('base64url')
}
