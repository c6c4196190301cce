import {
  replaceTeamToken,
  saveWorkspaceChoice,
  teamRefusals,
  teamSession,
  workspaceBoot,
} from '@/store/workspaceSession'
import { isUnclear } from '../failureText'
import { hostFor } from '../hosts'
import { coerceObject, trimmedString } from '../json'
import { whenTeamTokenHasEnded, type ApiResponse } from '../request'
import { answerFor, captureAsker, SpaceError, type Asker } from './spaceError'
import { switchTeam } from './teamApi'
import { parseTeamSummary, type TeamSummary } from './teamSummary'

/** What lets the user into a team. */
interface TeamPass {
  token: string
  /** As the service sent it. */
  expiresAt: string
  /** The team as it is now, if the service tells. */
  team: TeamSummary | null
}

export async function requestTeamPass(
  asker: Asker,
  teamId: string,
  answer = switchTeam(asker.loginToken, teamId),
): Promise<TeamPass> {
  const data = coerceObject(await answerFor(asker, answer))
  const token = trimmedString(data.team_token)
  if (!token || data.token_type !== 'team') throw new SpaceError('failed')
  const team = parseTeamSummary(data.team, hostFor('images'))
  return { token, expiresAt: trimmedString(data.expires_at), team }
}

/** From now on the account works in this team, also after the next start. */
export function enterTeam(
  { account, loginToken, server }: Asker,
  { token, expiresAt }: TeamPass,
  { id, name, avatar, role }: Pick<TeamSummary, 'id' | 'name' | 'avatar' | 'role'>,
) {
  if (id === teamSession.teamId) replaceTeamToken(token, expiresAt)
  Object.assign(teamSession, {
    teamName: name,
    avatar,
    role,
    token,
    expiresAt,
    ownerToken: loginToken,
    // Whoever follows the space asks for its data at once, which takes the token of the same team.
    teamId: id,
    revision: teamSession.revision + 1,
  })
  saveWorkspaceChoice(account, server, id)
  workspaceBoot.status = 'ready'
}

/** Rejects with a `SpaceError`. What runs in the team goes on there. */
export async function renewTeamToken(asker: Asker, answer?: Promise<ApiResponse>) {
  const { token, expiresAt } = await requestTeamPass(asker, teamSession.teamId, answer)
  replaceTeamToken(token, expiresAt)
}

let renewal: Promise<boolean | null> | undefined

/**
 * After the service didn't take the space's token: whether there is a new one, the same for all who ask.
 * Null when no clear answer came.
 */
export function reopenTeam(): Promise<boolean | null> {
  renewal ??= tryRenewal().finally(() => (renewal = undefined))
  return renewal
}

async function tryRenewal(): Promise<boolean | null> {
  if (!teamSession.teamId) return false
  const asker = captureAsker()
  const answer = switchTeam(asker.loginToken, teamSession.teamId)
  try {
    await renewTeamToken(asker, answer)
    return true
  } catch {
    if (isUnclear(await answer)) return null
    if (asker.isCurrent()) teamRefusals.value++
    return false
  }
}

whenTeamTokenHasEnded(reopenTeam)
