import { createHash, randomBytes } from 'node:crypto'
import { table, type World } from '../world.ts'
import type { ConnectedApp } from './connectedApps.ts'

interface Ticket {
  /** The hash of the ticket: nobody can use what is saved. */
  id: string
  /** What it proves about whom. */
  subject: string
  expiresAt: number
}

const tickets = table<Ticket>('tickets')
const lifetime = 10 * 60 * 1000

/** What a ticket is good for: none can be used for anything else. */
type Purpose =
  | 'carrier'
  | 'google'
  | 'wechat'
  | 'wechat-login'
  | 'wechat-binding'
  | `allow-${ConnectedApp}`
  | 'app-withdraw'
  | 'app-begin'

/** Gives something that proves one thing once, such as that a vendor knows somebody. */
export function makeTicket(world: World, purpose: Purpose, subject = '') {
  const now = Date.now()
  tickets(world).removeWhere(({ expiresAt }) => expiresAt <= now)
  const ticket = randomBytes(24).toString('base64url')
  tickets(world).put({ id: idOf(purpose, ticket), subject, expiresAt: now + lifetime })
  return ticket
}

/** Its subject; undefined when it is unknown, used up or too old. */
export function readTicket(world: World, purpose: Purpose, ticket: string) {
  const known = tickets(world).get(idOf(purpose, ticket))
  return known && known.expiresAt > Date.now() ? known.subject : undefined
}

/** Reads a ticket and uses it up. */
export function takeTicket(world: World, purpose: Purpose, ticket: string) {
  const subject = readTicket(world, purpose, ticket)
  tickets(world).remove(idOf(purpose, ticket))
  return subject
}

function idOf(purpose: Purpose, ticket: string) {
  return createHash('sha256').update(`${purpose} ${ticket}`).digest('base64url')
}
