import { logFor } from '@/platform/log'
import { isTopPage, restartAt } from '@/platform/pages/pages'
import { isConnected } from '@/platform/plugins/ts-networkInfo'
import { showAccessNotice } from '@/store/accessNotice'
import { isRecordingInactive } from '@/store/recording/recordingState'
import { newestTeamId, teamSession } from '@/store/workspaceSession'
import { currentLocale } from '../i18n'
import { showAppToast } from '../toast'
import { unlessGivenUp } from './accessSign'
import { enterPersonalSpace } from './personalSpace'
import { captureAsker } from './spaceError'
import {
  selectTeamAccessShortTexts,
  selectTeamAccessTexts,
  type TeamOperation,
} from './teamAccessTexts'
import { fetchCurrentTeam } from './teamApi'
import { fetchAllTeams } from './teamList'
import { mayDo, readMembership, type TeamMembership } from './teamRoles'
import {
  assertWorkspaceContext,
  captureWorkspaceContext,
  isSameWorkspace,
  isWorkspaceContextCurrent,
  WorkspaceAccessError,
  workspaceScopeKey,
  type WorkspaceContext,
} from './workspaceContext'

const { error: logError } = logFor('common/team/teamAccess')

const home = '/pages/index/index'

/** Checks that run: the same one, asked for meanwhile, waits for their answer. */
const teamAccessInFlight = new Map<string, Promise<TeamMembership>>()

/**
 * Throws a `WorkspaceAccessError` unless the user may do this in the space. Everything is allowed in
 * the personal space; in a team the service is asked each time, because roles change.
 */
export async function checkTeamAccess(
  context: WorkspaceContext,
  operation: TeamOperation,
  /** Of the recording, in seconds. No rule depends on it. */
  _duration?: number,
) {
  assertWorkspaceContext(context)
  if (!context.teamId) return
  if (!isConnected()) throw new WorkspaceAccessError('offline')

  const membership = await lookUpMembership(context, operation)
  assertWorkspaceContext(context)
  if (mayDo(operation, membership)) return
  const kind = membership.isDisabled ? 'disabled' : 'forbidden'
  throw new WorkspaceAccessError(kind, '', context, operation)
}

/** What a tap was allowed to do last. */
let lastAllowed = { key: '', at: -Infinity }
/** In ms. No role changes between a tap and the page that it opens. */
const tapPatience = 10_000

/** As `checkTeamAccess`, where a tap leads to: what was asked at the tap isn't asked once more. */
export async function checkAccessAfterTap(context: WorkspaceContext, operation: TeamOperation) {
  const { key, at } = lastAllowed
  const isFresh = key === keyOf(context, operation) && performance.now() - at < tapPatience
  if (isFresh) assertWorkspaceContext(context)
  else await checkTeamAccess(context, operation)
}

const keyOf = (context: WorkspaceContext, operation: TeamOperation) =>
  workspaceScopeKey(context) + operation

function lookUpMembership(context: WorkspaceContext, operation: TeamOperation) {
  const key = keyOf(context, operation)
  const running = teamAccessInFlight.get(key)
  if (running) return running
  const lookup = requestMembership(context, operation).finally(() => teamAccessInFlight.delete(key))
  teamAccessInFlight.set(key, lookup)
  return lookup
}

async function requestMembership(context: WorkspaceContext, operation: TeamOperation) {
  const { code, data } = await fetchCurrentTeam(context.token)
  assertWorkspaceContext(context)
  if (code === 200) return readMembership(data)
  const isOut = await isOutOfTeam(context, code)
  assertWorkspaceContext(context)
  const kind = isOut ? 'gone' : code === 401 ? 'login' : code === 403 ? 'forbidden' : 'failed'
  throw new WorkspaceAccessError(kind, '', context, operation)
}

/**
 * After the service has refused to tell about the team: whether that is because the user was removed or
 * the team has ended. Their own list of teams decides: a token that has ended is refused, too.
 */
export async function isOutOfTeam({ teamId }: WorkspaceContext, code: number): Promise<boolean> {
  if (code !== 401 && code !== 403) return false
  try {
    const teams = await fetchAllTeams(captureAsker())
    return !teams.some(({ id }) => id === newestTeamId(teamId))
  } catch {
    return false
  }
}

/**
 * Before an operation: whether it is allowed. The user has been told when it isn't, or has given it up
 * because the answer took too long.
 */
export async function authorizeTeamAction(operation: TeamOperation): Promise<boolean> {
  const context = captureWorkspaceContext()
  try {
    const isAllowed = await unlessGivenUp(checkTeamAccess(context, operation))
    if (isAllowed) lastAllowed = { key: keyOf(context, operation), at: performance.now() }
    return isAllowed
  } catch (failure) {
    if (isSameWorkspace(context)) reportTeamAccessError(failure)
    return false
  }
}

/**
 * After the service has refused an operation (403): tells the user why. False in the personal space,
 * where the caller shows the service's own words.
 */
export async function explainTeamDenial(operation: TeamOperation): Promise<boolean> {
  const context = captureWorkspaceContext()
  if (!context.teamId) return false
  let denial = new WorkspaceAccessError('forbidden', '', context, operation)
  try {
    await checkTeamAccess(context, operation)
  } catch (failure) {
    if (failure instanceof WorkspaceAccessError && isShutOut(failure)) denial = failure
  }
  reportTeamAccessError(denial)
  return true
}

export function reportTeamForbidden(operation: TeamOperation) {
  const context = captureWorkspaceContext()
  reportTeamAccessError(new WorkspaceAccessError('forbidden', '', context, operation))
}

/** Leaves a team's page whose content was refused, unless the user has left it already. */
export function exitForbiddenTeamPage(operation: TeamOperation, route: string) {
  if (!teamSession.teamId || !isTopPage(route)) return
  reportTeamForbidden(operation)
  void restartAt(home)
}

/** Tells the user what went wrong, unless it belongs to a space that they have left. */
export function reportTeamAccessError(failure: unknown) {
  if (!(failure instanceof WorkspaceAccessError)) {
    logError('team access', failure)
    showDenial(selectTeamAccessShortTexts(currentLocale()).failed)
    return
  }
  const { context, message } = failure
  if (context && !isWorkspaceContextCurrent(context)) return
  // Who records is never led away from it.
  const isNoticed = isShutOut(failure) && isRecordingInactive() && showWayOut(failure)
  if (!isNoticed) showDenial(message)
}

/** Nothing in the team is for them any more. */
const isShutOut = ({ kind }: WorkspaceAccessError) => kind === 'disabled' || kind === 'gone'

function showDenial(title: string) {
  showAppToast({ title, duration: 5000 })
}

/** Stays until the user goes to the personal space. False where the page can't show it. */
function showWayOut({ kind, context = captureWorkspaceContext() }: WorkspaceAccessError): boolean {
  const texts = selectTeamAccessTexts(currentLocale())
  const [title, message] =
    kind === 'gone' ? [texts.goneTitle, texts.gone] : [texts.disabledTitle, texts.disabled]
  const isValid = () => isWorkspaceContextCurrent(context)
  return showAccessNotice(
    { title, message, confirmText: texts.back, blocking: true },
    isValid,
    async () => {
      if (!isValid()) return
      enterPersonalSpace(context)
      await restartAt(home)
    },
  )
}
