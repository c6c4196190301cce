/*
 * Asks for the active members page by page and flattens what readPages has gathered into one list,
 * in which the first entry for a public ID wins and keeps its place.
 */
import { readPages } from '../readPages'
import { fetchTeamMembers } from './teamApi'
import { memberPageSize, parseTeamMemberPage, type TeamMember } from './teamMembers'
import type { AskTeam } from './teamRequests'

/** Everybody who works in the team, each once. */
export async function loadActiveMembers(ask: AskTeam): Promise<TeamMember[]> {
  const { pages } = await readPages(async (page) => {
    const data = await ask((token) => fetchTeamMembers(token, page, 'active'))
    return parseTeamMemberPage(data, '', page, memberPageSize, '')
  })
  const found = new Map<string, TeamMember>()
  for (const member of pages.flatMap(({ members }) => members)) {
    // The status is checked here too, so the result does not depend on the filter in the request.
    if (member.status === 'active' && !found.has(member.publicId)) {
      found.set(member.publicId, member)
    }
  }
  return [...found.values()]
}
