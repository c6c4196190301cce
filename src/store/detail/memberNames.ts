import { parseTeamMemberNames } from '@/common/detail/markThreads'
import { fetchTeamMembers } from '@/common/team/teamApi'

/** Reads the members until each of these people has a name. Null when that fails or isn't wanted any more. */
export async function memberNamesOf(
  userIds: readonly string[],
  token: string,
  isCurrent: () => boolean,
): Promise<Map<string, string> | null> {
  const names = new Map<string, string>()
  let hasMore = userIds.length > 0
  for (let page = 1; hasMore; page++) {
    const answer = await fetchTeamMembers(token, page)
    const read = answer.code === 200 ? parseTeamMemberNames(answer.data, page) : null
    if (!read || !isCurrent()) return null
    for (const [id, name] of read.names) names.set(id, name)
    hasMore = read.hasMore && userIds.some((id) => !names.has(id))
  }
  return names
}
