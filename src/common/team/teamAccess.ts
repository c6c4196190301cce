import { logFor } from '@/platform/log'
import { isTopPage, restartAt } from '@/platform/pages/pages'
import { isConnected } from '@/platform/plugins/ts-networkInfo'
import { showAccessNotice } from '@/store/accessNotice'
import { teamSession } from '@/store/workspaceSession'
import { currentLocale } from '../i18n'
import { showAppToast } from '../toast'
import { unlessGivenUp } from './accessSign'
import { enterPersonalSpace } from './personalSpace'
import {
  selectTeamAccessShortTexts,
  selectTeamAccessTexts,
  type TeamOperation,
} from './teamAccessTexts'
import { fetchCurrentTeam } from './teamApi'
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
  /** Of the recording, in seconds. No rule depends on it so far. */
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

function lookUpMembership(context: WorkspaceContext, operation: TeamOperation) {
  const key = workspaceScopeKey(context) + operation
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
  const kind = code === 401 ? 'login' : code === 403 ? 'forbidden' : 'failed'
  throw new WorkspaceAccessError(kind, '', context, operation)
}

/**
 * Before an operation: whether it is allowed. The user has been told when it isn't, or has given it up
 * because the answer took too long.
 */
export async function authorizeTeamAction(operation: TeamOperation): Promise<boolean> {
  const context = captureWorkspaceContext()
  try {
    return await unlessGivenUp(checkTeamAccess(context, operation))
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
    if (failure instanceof WorkspaceAccessError && failure.kind === 'disabled') denial = failure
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
  const { kind, context, message } = failure
  if (context && !isWorkspaceContextCurrent(context)) return
  const isNoticed = kind === 'disabled' && showDisabledNotice(context ?? captureWorkspaceContext())
  if (!isNoticed) showDenial(message)
}

function showDenial(title: string) {
  showAppToast({ title, duration: 5000 })
}

/** Stays until the user goes to the personal space. False where the page can't show it. */
function showDisabledNotice(context: WorkspaceContext): boolean {
  const { disabledTitle, disabled, back } = selectTeamAccessTexts(currentLocale())
  const isValid = () => isWorkspaceContextCurrent(context)
  return showAccessNotice(
    { title: disabledTitle, message: disabled, confirmText: back, blocking: true },
    isValid,
    async () => {
      if (!isValid()) return
      enterPersonalSpace(context)
      await restartAt(home)
    },
  )
}
