import { effectiveAuthToken, teamSession } from '@/store/workspaceSession'
import { hostFor, webLocalePrefix } from '../hosts'
import { jsonString } from '../json'
import { formatDate } from '../time'
import { answerFor, requireAsker, SpaceError, spaceFailureOf, type Asker } from './spaceError'
import { requestTeamJoinLink } from './teamApi'
import { renewTeamToken } from './teamEntry'

/** A link that lets others into the team. */
export interface Invitation {
  teamName: string
  /** "" until there is one. */
  url: string
  validDays: number
  /** Local time, such as "2026/03/05 09:07"; "" until there is a link. */
  expiresAt: string
}

export function emptyInvitation(teamName = ''): Invitation {
  return { teamName, url: '', validDays: 30, expiresAt: '' }
}

/**
 * The invitation to the current team; regenerated, it ends the links that went out before. A team
 * token that has ended is renewed on the way. Rejects with a `SpaceError`.
 */
export async function inviteMembers(regenerate: boolean): Promise<Invitation> {
  const asker = requireManager()
  try {
    return await requestInvitation(asker, regenerate)
  } catch (reason) {
    if (spaceFailureOf(reason) !== 'login') throw reason
  }
  await renewTeamToken(asker)
  return requestInvitation(asker, regenerate)
}

/** The same for a page of the team, which has its own way to deal with a token that ended. */
export async function createTeamInviteLink(
  regenerate: boolean,
  online: boolean,
): Promise<Invitation> {
  const asker = requireManager(online)
  if (!effectiveAuthToken()) throw new SpaceError('login')
  return requestInvitation(asker, regenerate)
}

function requireManager(isOnline?: boolean): Asker {
  const asker = requireAsker(isOnline)
  if (!teamSession.teamId) throw new SpaceError('login')
  if (!['owner', 'admin'].includes(teamSession.role)) throw new SpaceError('forbidden')
  return asker
}

async function requestInvitation(asker: Asker, regenerate: boolean): Promise<Invitation> {
  const data = await answerFor(asker, requestTeamJoinLink(effectiveAuthToken(), regenerate))
  const token = jsonString(data, 'token')?.trim()
  const expiresAt = Date.parse(jsonString(data, 'expires_at') ?? '')
  if (!token || Number.isNaN(expiresAt)) throw new SpaceError('failed')
  const website = hostFor('website').replace(/\/$/, '')
  return {
    ...emptyInvitation(teamSession.teamName),
    url: `${website}/${webLocalePrefix()}j/${encodeURIComponent(token)}`,
    expiresAt: formatDate(expiresAt, 'YYYY/MM/DD HH:mm'),
  }
}
