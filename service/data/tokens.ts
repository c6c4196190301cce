import { createHash, randomBytes } from 'node:crypto'
import { currentSpacePaths, namedSpacePaths } from '../../src/config/spacePaths.ts'
import { refusals, type Refusal } from '../refusals.ts'
import { table, type World } from '../world.ts'
import { accounts, type Account } from './accounts.ts'
import { onSpaceEnd } from './spaces.ts'
import { disabledInTeam, membershipOf, type Membership, type Team } from './teams.ts'

/** Who sent a request, and for which space. */
export interface Asker {
  account: Account
  /** The inner id of the team, or the account's id in its personal space: records hang on it. */
  space: string
  /** What they are in the team, as of this request; undefined in their personal space. */
  membership?: Membership
}

interface Token {
  /** The hash of the token: nobody can sign in with what is saved. */
  id: string
  account: string
  space: string
  expiresAt: number
}

const tokens = table<Token>('tokens')
const day = 24 * 60 * 60 * 1000
const lifetime = 30 * day

/** A clock that was years ahead for a moment must not sign everybody out for good. */
const keptAfterExpiry = 10 * 365 * day

export function makeLoginToken(world: World, account: Account) {
  return makeToken(world, account, account.id)
}

/** Lets a member of a team ask for the team's space, for as long as they are a member. */
export function makeTeamToken(world: World, account: Account, team: Team) {
  return makeToken(world, account, team.id)
}

/** Gives a token its full life again; the app goes on using it. */
export function renewToken(world: World, authorization: string) {
  const token = tokens(world).get(idOf(authorization))
  if (token) tokens(world).put({ ...token, expiresAt: Date.now() + lifetime })
}

export function endToken(world: World, authorization: string) {
  tokens(world).remove(idOf(authorization))
}

/** Signs somebody out everywhere. */
export function endTokens(world: World, account: string) {
  tokens(world).removeWhere((token) => token.account === account)
}

onSpaceEnd((world, ended) => tokens(world).removeWhere(({ space }) => space === ended))

/**
 * Reads "Bearer <token>". Nobody asks when the token is unknown, too old or not for this path; and
 * what the token says of a team holds only as far as the team still agrees.
 */
export function readAsker(
  world: World,
  authorization: string,
  { method, path }: { method: string; path: string },
): Asker | Refusal {
  const token = tokens(world).get(idOf(authorization))
  const account = token && accounts(world).get(token.account)
  if (!account || token.expiresAt <= Date.now()) return refusals.signInAgain
  const { space } = token
  if (space === account.id) return { account, space }
  if (!isSpacePath(path)) return refusals.signInAgain

  const membership = membershipOf(world, space, account.id)
  const asker = { account, space, membership }
  if (membership?.member.status === 'active') return asker
  if (membership?.member.status !== 'disabled') return refusals.notAllowed
  // The disabled may still ask for the team itself: there the app learns why all else is refused.
  return method === 'GET' && path === '/api/team' ? asker : disabledInTeam
}

/** All other paths know accounts only, and refuse the token of a team. */
function isSpacePath(path: string) {
  const [, first = ''] = /^\/(?:api\/)?([^/]*)/.exec(path) ?? []
  return currentSpacePaths.has(first) || namedSpacePaths.has(first)
}

function makeToken(world: World, account: Account, space: string) {
  const now = Date.now()
  tokens(world).removeWhere(({ expiresAt }) => expiresAt + keptAfterExpiry <= now)
  const token = randomBytes(32).toString('base64url')
  const expiresAt = now + lifetime
  tokens(world).put({ id: idOf(`Bearer ${token}`), account: account.id, space, expiresAt })
  return { token, expiresAt }
}

function idOf(authorization: string) {
  return createHash('sha256').update(authorization).digest('base64url')
}
