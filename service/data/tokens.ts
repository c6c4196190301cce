import { createHash, randomBytes } from 'node:crypto'
import { accounts, type Account } from './accounts.ts'
import { table, type World } from '../world.ts'

/** Who sent a request, and for which space. */
export interface Asker {
  account: Account
  /** The id of the team, or that of the account in its personal space. */
  space: string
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

/**
 * The first parts of paths that belong to a space, the personal one or a team's. All others know
 * accounts only and refuse the token of a team.
 */
const spacePaths = new Set([
  'team',
  'audio',
  'audio-list',
  'audio-status',
  'audio-detail',
  'audio-update',
  'audio-delete',
  'audio-file',
  'retry-transcript',
  'retranscript',
  'translate',
  'folders',
  'todos',
  'share',
  'transcript',
  'cards',
  'marks',
  'attachments',
  'speaker-profiles',
  'export',
  'ai',
  'agent',
  'ai-default-questions',
  'upload-v2',
  'tos',
  'network-download',
  'voice-input',
  'ws',
])

export function makeLoginToken(world: World, account: Account) {
  return makeToken(world, account, account.id)
}

/** Lets a member of a team ask for the team's space. */
export function makeTeamToken(world: World, account: Account, team: string) {
  return makeToken(world, account, team)
}

/** Gives a token its full life again; the app goes on using it. */
export function renewToken(world: World, authorization: string) {
  const token = tokens(world).get(idOf(authorization))
  if (token) tokens(world).put({ ...token, expiresAt: Date.now() + lifetime })
}

/** Reads "Bearer <token>"; nobody asks when the token is unknown, too old or not for this path. */
export function readAsker(world: World, authorization: string, path: string): Asker | undefined {
  const token = tokens(world).get(idOf(authorization))
  if (!token || token.expiresAt <= Date.now()) return undefined
  const account = accounts(world).get(token.account)
  const isAllowed = token.space === account?.id || isSpacePath(path)
  return account && isAllowed ? { account, space: token.space } : undefined
}

function isSpacePath(path: string) {
  const [, first = ''] = /^\/(?:api\/)?([^/]*)/.exec(path) ?? []
  return spacePaths.has(first)
}

function makeToken(world: World, account: Account, space: string) {
  const now = Date.now()
  for (const { id, expiresAt } of tokens(world).all()) {
    if (expiresAt + keptAfterExpiry <= now) tokens(world).remove(id)
  }
  const token = randomBytes(32).toString('base64url')
  const expiresAt = now + lifetime
  tokens(world).put({ id: idOf(`Bearer ${token}`), account: account.id, space, expiresAt })
  return { token, expiresAt }
}

function idOf(authorization: string) {
  return createHash('sha256').update(authorization).digest('base64url')
}
