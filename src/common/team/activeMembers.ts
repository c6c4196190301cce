import { fetchTeamMembers } from './teamApi'
import { memberPageSize, parseTeamMemberPage, type TeamMember } from './teamMembers'
import type { AskTeam } from './teamRequests'

/** Everybody who works in the team, each once. */
export async function loadActiveMembers(ask: AskTeam): Promise<TeamMember[]> {
  const found = new Map<string, TeamMember>()
  for (let page = 1; ; page++) {
    const data = await ask((token) => fetchTeamMembers(token, page, 'active'))
    const { members, more } = parseTeamMemberPage(data, '', page, memberPageSize, '')
    for (const member of members) {
      if (member.status === 'active' && !found.has(member.publicId)) {
        found.set(member.publicId, member)
      }
    }
    if (!more) return [...found.values()]
  }
}
