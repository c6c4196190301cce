/*
 * Creates a team so that trying again after a lost answer finds the team made the first time
 * instead of making a second. `addTeam` compares the list of teams before and after the request:
 * one with the asked name, owned by the user and with an id that `unclear` doesn't know, counts as
 * the result.
 */
import { deleteFile } from '@/platform/files/files'
import { hostFor } from '../hosts'
import { coerceObject } from '../json'
import { SpaceError, unwrapTeamAnswer, type Asker } from './spaceError'
import { requestNewTeam } from './teamApi'
import { fetchAllTeams } from './teamList'
import { uploadTeamPicture } from './teamPictures'
import { parseTeamSummary, type TeamSummary } from './teamSummary'

export const longestTeamName = 30

/** A team that was asked for without a clear answer: it may be there. */
let unclear: { account: string; name: string; knownIds: ReadonlySet<string> } | undefined

/** Makes a team, but does not enter it. */
export async function addTeam(
  asker: Asker,
  typedName: string,
  avatarPath: string,
): Promise<TeamSummary> {
  const name = typedName.trim()
  if (!name || name.length > longestTeamName) throw new SpaceError('name')

  const teams = await fetchAllTeams(asker)
  const isAskedAgain = unclear?.account === asker.account && unclear.name === name
  const unnoticed = isAskedAgain && findUnclear(teams)
  if (unnoticed) return unnoticed

  const logo = avatarPath && (await uploadTeamPicture(avatarPath, 'team-avatar'))
  if (!asker.isCurrent()) throw new SpaceError('stale')
  // Set before the request, so that a throw on the way, such as 'stale' or a failed list, leaves
  // it for the next attempt.
  unclear = { account: asker.account, name, knownIds: new Set(teams.map(({ id }) => id)) }
  const answer = await requestNewTeam(asker.loginToken, name, logo)
  if (!asker.isCurrent()) throw new SpaceError('stale')
  const { team } = coerceObject(answer.data)
  const made = answer.code === 200 ? parseTeamSummary(team, hostFor('images')) : null
  const found = made ?? (isUnclear(answer.code) && findUnclear(await fetchAllTeams(asker)))
  // A clear refusal such as 403 ends the matter; after a 503 without a found team the ids stay for
  // the next try.
  if (found || !isUnclear(answer.code)) unclear = undefined
  if (found) {
    if (avatarPath) deleteFile(avatarPath)
    return found
  }
  unwrapTeamAnswer(answer)
  throw new SpaceError('failed')
}

/** The service may have done what it was asked for. */
function isUnclear(code: number) {
  // 200 belongs here for an answer whose team can't be read.
  return code <= 200 || code === 408 || (code >= 500 && code < 600)
}

function findUnclear(teams: readonly TeamSummary[]) {
  return teams.find(
    ({ id, name, role }) => role === 'owner' && name === unclear?.name && !unclear.knownIds.has(id),
  )
}
