import { saveWorkspaceChoice, teamSession, workspaceBoot } from '@/store/workspaceSession'
import { hostFor } from '../hosts'
import { coerceObject, trimmedString } from '../json'
import { answerFor, captureAsker, SpaceError, type Asker } from './spaceError'
import { checkTeamAccess } from './teamAccess'
import type { TeamOperation } from './teamAccessTexts'
import { switchTeam } from './teamApi'
import { parseTeamSummary, type TeamSummary } from './teamSummary'
import { captureWorkspaceContext, WorkspaceAccessError } from './workspaceContext'

/** What lets the user into a team. */
interface TeamPass {
  token: string
  /** As the service sent it. */
  expiresAt: string
  /** The team as it is now, if the service tells. */
  team: TeamSummary | null
}

export async function requestTeamPass(asker: Asker, teamId: string): Promise<TeamPass> {
  const data = coerceObject(await answerFor(asker, switchTeam(asker.loginToken, teamId)))
  const token = trimmedString(data.team_token)
  if (!token || data.token_type !== 'team') throw new SpaceError('failed')
  const team = parseTeamSummary(data.team, hostFor('images'))
  return { token, expiresAt: trimmedString(data.expires_at), team }
}

/** From now on the account works in this team, also after the next start. */
export function enterTeam(
  { account, loginToken, server }: Asker,
  { token, expiresAt }: TeamPass,
  { id, name, avatar, role }: TeamSummary,
) {
  Object.assign(teamSession, {
    teamId: id,
    teamName: name,
    avatar,
    role,
    token,
    expiresAt,
    ownerToken: loginToken,
    revision: teamSession.revision + 1,
  })
  saveWorkspaceChoice(account, server, id)
  workspaceBoot.status = 'ready'
}

/** What runs in the team goes on there: only the token is another one. */
export async function renewTeamToken(asker: Asker) {
  const { token, expiresAt } = await requestTeamPass(asker, teamSession.teamId)
  Object.assign(teamSession, { token, expiresAt })
}

/**
 * Why the space doesn't let the user do it; undefined when it does. A team whose token has ended is
 * opened again first: entering it by hand would close what the user has just written.
 */
export async function refusalInSpace(operation: TeamOperation): Promise<unknown> {
  const refusal = await refusalNow(operation)
  const isClosed = refusal instanceof WorkspaceAccessError && refusal.kind === 'login'
  return isClosed && (await reopenTeam()) ? refusalNow(operation) : refusal
}

/** After the service didn't take the space's token (401): whether there is a new one to ask with. */
export async function reopenTeam(): Promise<boolean> {
  if (!teamSession.teamId) return false
  try {
    await renewTeamToken(captureAsker())
    return true
  } catch {
    return false
  }
}

async function refusalNow(operation: TeamOperation): Promise<unknown> {
  const context = captureWorkspaceContext()
  try {
    await checkTeamAccess(context, operation)
    return undefined
  } catch (refusal) {
    return refusal
  }
}
