import { userInfo } from '@/store/userInfo'
import {
  effectiveAuthToken,
  isWorkspaceReady,
  newestTeamId,
  storedUserToken,
  teamSession,
} from '@/store/workspaceSession'
import { hostFor } from '../hosts'
import { currentLocale } from '../i18n'
import { isJsonObject, parseJson } from '../json'
import {
  selectTeamAccessShortTexts,
  selectTeamAccessTexts,
  type TeamOperation,
} from './teamAccessTexts'
import { isForOwner } from './teamRoles'

/** Who works where, taken before work that takes time and compared before its result counts. */
export interface WorkspaceContext {
  account: string
  /** "" in the personal space. */
  teamId: string
  /** Address of the API: each backend has accounts and spaces of its own. */
  server: string
  /** Of requests in the space. `apiRequest` sends the newest one in its place. */
  token: string
  loginToken: string
  revision: number
}

/** The space without the login: what a record on the phone belongs to. */
type WorkspaceScope = Pick<WorkspaceContext, 'account' | 'teamId' | 'server'>

export type WorkspaceDenial =
  | 'offline'
  /** The login or the team's token is missing, or the space is still being chosen. */
  | 'login'
  /** The user has gone to another space since. */
  | 'stale'
  | 'failed'
  /** The member is disabled in this team. */
  | 'disabled'
  /** The user isn't in the team any more, or there is no such team. */
  | 'gone'
  | 'forbidden'
  /** The account records in this team on another device. */
  | 'device'
  /** Nobody knows whether the service has taken what was sent. */
  | 'uncertain'

/** Why something can't be done in a space, in words for the user. */
export class WorkspaceAccessError extends Error {
  constructor(
    readonly kind: WorkspaceDenial,
    message = '',
    /** Where it was refused. Nobody is told of it in another space. */
    readonly context?: WorkspaceContext,
    readonly operation: TeamOperation = 'file-write',
  ) {
    super(message || denialText(kind, operation))
  }
}

function denialText(kind: WorkspaceDenial, operation: TeamOperation): string {
  if (kind !== 'forbidden') return selectTeamAccessShortTexts(currentLocale())[kind]
  const texts = selectTeamAccessTexts(currentLocale())
  const sentence = isForOwner(operation) ? texts.ownerForbidden : texts.forbidden
  const name = texts.operations[operation === 'file-write' ? 'edit' : operation]
  return sentence.replace('{operation}', name)
}

export function captureWorkspaceContext(): WorkspaceContext {
  return {
    account: userInfo.user_id,
    teamId: teamSession.teamId,
    server: hostFor('api'),
    token: effectiveAuthToken(),
    loginToken: storedUserToken(),
    revision: teamSession.revision,
  }
}

/** Names the space in what is stored on the phone. */
export function workspaceScopeKey({ account, teamId, server }: WorkspaceScope): string {
  return JSON.stringify({ account, teamId: newestTeamId(teamId), server })
}

/** Throws a `WorkspaceAccessError` when work that began in this context must not go on. */
export function assertWorkspaceContext(context: WorkspaceContext) {
  const denial = denialOf(context)
  if (denial) throw new WorkspaceAccessError(denial)
}

export function isWorkspaceContextCurrent(context: WorkspaceContext): boolean {
  return !denialOf(context)
}

/** Whether nobody has signed in or out or gone to another space since. A renewed token changes nothing. */
export function isSameWorkspace(context: WorkspaceContext): boolean {
  return workspaceScopeKey(context) === workspaceScopeKey(captureWorkspaceContext())
}

/**
 * For the last steps of what began in this context: they are taken there, wherever its user has gone
 * since. Throws when somebody else is there.
 */
export function assertSameAccount({ account, server }: WorkspaceContext) {
  const now = captureWorkspaceContext()
  const isSame = now.loginToken && now.account === account && now.server === server
  if (!isSame) throw new WorkspaceAccessError('stale')
}

function denialOf(context: WorkspaceContext): 'stale' | 'login' | undefined {
  if (!isSameWorkspace(context)) return 'stale'
  const { teamId, token, loginToken } = captureWorkspaceContext()
  const isChoosing = loginToken && !isWorkspaceReady()
  const isSignedOutOfTeam = teamId && !(token && loginToken)
  return isChoosing || isSignedOutOfTeam ? 'login' : undefined
}

interface ScopedRecord {
  /** A `workspaceScopeKey`. Records without one are older than teams. */
  creation_scope?: string
}

export function belongsToCurrentWorkspace({ creation_scope }: ScopedRecord): boolean {
  const { account, teamId, server } = captureWorkspaceContext()
  if (!creation_scope) return !teamId
  const scope = readWorkspaceScope(creation_scope)
  if (!scope || scope.teamId !== teamId || scope.server !== server) return false
  // Who recorded while signed out finds the record in their personal space.
  return scope.account === account || (!scope.account && !scope.teamId)
}

/** The context for work on the record. Throws when the record belongs to another space. */
export function claimRecordWorkspace(record: ScopedRecord): WorkspaceContext {
  if (!belongsToCurrentWorkspace(record)) throw new WorkspaceAccessError('stale')
  const context = captureWorkspaceContext()
  assertWorkspaceContext(context)
  return context
}

/** Undefined for a text that names no space. */
export function readWorkspaceScope(text: string): WorkspaceScope | undefined {
  const scope = parseJson(text)
  return isScope(scope) ? scope : undefined
}

function isScope(value: unknown): value is WorkspaceScope {
  if (!isJsonObject(value)) return false
  return [value.account, value.teamId, value.server].every((part) => typeof part === 'string')
}
