import { isConnected } from '@/platform/plugins/ts-networkInfo'
import { effectiveAuthToken, teamSession } from '@/store/workspaceSession'
import { hostFor, webLocalePrefix } from '../hosts'
import { jsonString } from '../json'
import { formatDate, parseTime } from '../time'
import { answerFor, requireAsker, SpaceError } from './spaceError'
import { requestTeamJoinLink } from './teamApi'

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

/** The last one that was asked for, and in which team. */
let newLink = { teamId: '', answer: Promise.resolve<unknown>(undefined) }

/**
 * The invitation to the current team; regenerated, it ends the links that went out before. Rejects with
 * a `SpaceError`.
 */
export async function createTeamInviteLink(
  regenerate: boolean,
  online = isConnected(),
): Promise<Invitation> {
  const asker = requireAsker(online)
  if (!teamSession.teamId || !effectiveAuthToken()) throw new SpaceError('login')
  if (!['owner', 'admin'].includes(teamSession.role)) throw new SpaceError('forbidden')
  // Until that has come, the one that it ends would still be given out.
  if (newLink.teamId === teamSession.teamId) await newLink.answer
  if (!asker.isCurrent()) throw new SpaceError('stale')
  const answer = requestTeamJoinLink(effectiveAuthToken(), regenerate)
  if (regenerate) newLink = { teamId: teamSession.teamId, answer }
  const data = await answerFor(asker, answer)
  const token = jsonString(data, 'token')?.trim()
  const expiresAt = parseTime(jsonString(data, 'expires_at') ?? '')
  if (!token || !expiresAt) throw new SpaceError('failed')
  const website = hostFor('website').replace(/\/$/, '')
  return {
    ...emptyInvitation(teamSession.teamName),
    url: `${website}/${webLocalePrefix()}j/${encodeURIComponent(token)}`,
    expiresAt: formatDate(expiresAt, 'YYYY/MM/DD HH:mm'),
  }
}
