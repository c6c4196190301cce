import { customRef, reactive, ref } from 'vue'
import { keepRegion } from '@/common/region'
import { storedText } from '@/common/storedText'
import { parseTime } from '@/common/time'
import { readStorage, removeStorage, storageKeys, writeStorage } from '@/platform/storage'

export type TeamRole = 'owner' | 'admin' | 'member' | 'guest'

/** The team space that the user works in. Without a `teamId` it is the personal space. */
export interface TeamSession {
  teamId: string
  teamName: string
  /** URL of the team's picture. */
  avatar: string
  role: '' | TeamRole
  /** Bearer token of requests in the team space. */
  token: string
  /** As the service sent it; "" when it sent none. */
  expiresAt: string
  /** The login token that `token` was obtained with. */
  ownerToken: string
  /**
   * Grows at every switch, every reset and every change of the team's details, but not when only
   * its token is renewed. It makes no work stale: `spaceIdentity` tells whether the space is another.
   */
  revision: number
}

/** Whether it is known yet which space the account works in. */
export interface WorkspaceBoot {
  /** Id of the user; "" when signed out. */
  account: string
  /** The login token that the boot belongs to. */
  token: string
  /** The app goes back to the space of its last run only for the login that it started with. */
  mode: 'restore' | 'choose'
  /**
   * "choose": the user has to pick a space. "failed": the last one could not be restored. "postponed":
   * the user records, and works in the personal space until that is over.
   */
  status: 'loading' | 'ready' | 'choose' | 'failed' | 'postponed'
}

const personalSpace: Omit<TeamSession, 'revision'> = {
  teamId: '',
  teamName: '',
  avatar: '',
  role: '',
  token: '',
  expiresAt: '',
  ownerToken: '',
}

/** The phone's storage can't be observed, but what screens show depends on the login. */
const loginToken = customRef<string>((track, trigger) => ({
  get() {
    track()
    return storedText('token')
  },
  set(token) {
    if (token === storedText('token')) return
    if (token) writeStorage('token', token)
    else removeStorage('token')
    trigger()
  },
}))

let startupToken = storedUserToken()

export const teamSession = reactive<TeamSession>({ ...personalSpace, revision: 0 })

export const workspaceBoot = reactive<WorkspaceBoot>({
  account: '',
  token: '',
  mode: 'choose',
  status: startupToken ? 'loading' : 'ready',
})

/** The login token; "" when signed out. */
export function storedUserToken(): string {
  return loginToken.value
}

/** Nobody else writes the login: whoever follows it learns of each change. */
export function writeLoginToken(token: string) {
  keepRegion()
  loginToken.value = token
}

export function removeLoginToken() {
  loginToken.value = ''
}

/** The token of requests in the current space. A team token from another login is never sent. */
export function effectiveAuthToken(): string {
  const login = storedUserToken()
  if (!teamSession.teamId) return login
  return teamSession.ownerToken === login ? teamSession.token : ''
}

/** What took the place of a team's token that had ended. */
const renewedTokens = new Map<string, string>()

/** What runs in the team goes on there: only the token is another one. */
export function replaceTeamToken(token: string, expiresAt: string) {
  renewedTokens.delete(token)
  if (token !== teamSession.token) renewedTokens.set(teamSession.token, token)
  Object.assign(teamSession, { token, expiresAt })
}

/**
 * Of the space that the token belongs to: what began there goes on there, also with a token that was
 * renewed meanwhile, and never with that of another space.
 */
export function newestToken(token: string): string {
  const next = renewedTokens.get(token)
  return next ? newestToken(next) : token
}

/** What became of team IDs that were changed. */
const changedTeamIds = new Map<string, string>()

/** The team stays the same one for all that runs there, and for all that the phone keeps of it. */
export function replaceTeamId(server: string, from: string, to: string) {
  changedTeamIds.delete(to)
  changedTeamIds.set(from, to)
  if (teamSession.teamId === from) teamSession.teamId = to
  const prefix = choiceKey('', server)
  for (const key of storageKeys().filter((one) => one.startsWith(prefix))) {
    const account = key.slice(prefix.length)
    if (readStorage(key) === from) writeStorage(key, to)
    const list = storedText(localListKey(account, from))
    if (list) writeStorage(localListKey(account, to), list)
    removeStorage(localListKey(account, from))
  }
}

/** What the team that had this ID is called by now. */
export function newestTeamId(teamId: string): string {
  const next = changedTeamIds.get(teamId)
  return next ? newestTeamId(next) : teamId
}

/** Those of logins and teams. */
const refusedTokens = new Set<string>()

/**
 * Grows when the service forbids something in the current team, or renews no token for it: the user may be
 * shut out of it.
 */
export const teamRefusals = ref(0)

/** What the service has answered to this `Authorization`. */
export function noteRefusal(code: number, authorization = '') {
  const token = authorization.replace(/^Bearer /, '')
  if (!token) return
  if (code === 401) refusedTokens.add(token)
  if (code === 403 && token === teamSession.token) teamRefusals.value++
}

/** The login may have ended: the service has refused something with it. */
export function isLoginDoubtful(): boolean {
  return refusedTokens.has(storedUserToken())
}

/** The user is in a team but can do nothing there before they have entered it again. */
export function isTeamTokenSpent(): boolean {
  const { teamId, token, expiresAt } = teamSession
  if (!teamId) return false
  const hasEnded = (parseTime(expiresAt) ?? Infinity) <= Date.now()
  return !effectiveAuthToken() || refusedTokens.has(token) || hasEnded
}

/** Back to the personal space. */
export function resetTeamSession() {
  Object.assign(teamSession, personalSpace, { revision: teamSession.revision + 1 })
}

/** Starts over when another account or login is there; the same one twice changes nothing. */
export function beginWorkspaceBoot(account: string) {
  const token = storedUserToken()
  if (workspaceBoot.account === account && workspaceBoot.token === token) return
  const next: WorkspaceBoot = {
    account,
    token,
    mode: token && token === startupToken ? 'restore' : 'choose',
    status: token ? 'loading' : 'ready',
  }
  startupToken = ''
  if (next.mode === 'choose') resetTeamSession()
  Object.assign(workspaceBoot, next)
}

/** Whether data of the space may be requested. */
export function isWorkspaceReady(): boolean {
  // Read even when signed out, so that computations follow the next sign-in.
  const { token, status } = workspaceBoot
  const login = storedUserToken()
  return !login || (token === login && (status === 'ready' || status === 'postponed'))
}

/** Whether it is known where the account works: only then does what waits on the phone go out. */
export function isWorkspaceSettled(): boolean {
  return isWorkspaceReady() && workspaceBoot.status !== 'postponed'
}

/** Nobody who speaks waits for a team: the personal space needs the login alone. */
export function postponeWorkspaceBoot(account: string) {
  if (account) beginWorkspaceBoot(account)
  const { token, status } = workspaceBoot
  if (token === storedUserToken() && status !== 'ready') workspaceBoot.status = 'postponed'
}

/** Also true while the choice is open: the personal space can be shown behind it. */
export function isWorkspaceUsable(): boolean {
  if (isWorkspaceReady()) return true
  const isChoosing = workspaceBoot.mode === 'choose' && !teamSession.teamId
  return isChoosing && workspaceBoot.token === storedUserToken()
}

/** `server` is the address of the API: each backend has spaces of its own. */
export function saveWorkspaceChoice(account: string, server: string, teamId: string) {
  writeStorage(choiceKey(account, server), teamId)
}

/** Id of the chosen team; "" for the personal space. */
export function loadWorkspaceChoice(account: string, server: string): string {
  return storedText(choiceKey(account, server))
}

/** Tells a choice of the personal space from none at all. */
export function hasChosenPersonalSpace(account: string, server: string): boolean {
  return readStorage(choiceKey(account, server)) === ''
}

/** Where the first page of a space's records is kept, to show it before the service answers. */
export function localListKey(account: string, teamId: string): string {
  return teamId ? teamListPrefix(account) + teamId : `user_local_list_${account}`
}

const teamListPrefix = (account: string) => `team_local_list_${account}_`

/** The phone keeps nothing of teams that the account can't enter any more. */
export function forgetOtherTeamLists(account: string, teamIds: readonly string[]) {
  const kept = teamIds.map((id) => localListKey(account, id))
  const isLeft = (key: string) => key.startsWith(teamListPrefix(account)) && !kept.includes(key)
  for (const key of storageKeys().filter(isLeft)) removeStorage(key)
}

/** The account has ended. */
export function forgetLists(account: string) {
  forgetOtherTeamLists(account, [])
  removeStorage(localListKey(account, ''))
}

export function currentLocalListKey(account: string): string {
  return localListKey(account, teamSession.teamId)
}

function choiceKey(account: string, server: string) {
  return `workspace_choice:${server}:${account}`
}
