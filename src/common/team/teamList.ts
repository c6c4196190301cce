import { hostFor } from '../hosts'
import { coerceObject, countOrNull } from '../json'
import { answerFor, SpaceError, type Asker } from './spaceError'
import { fetchTeams } from './teamApi'
import { parseTeamSummary, type TeamSummary } from './teamSummary'

/** As many as a page is asked for. */
const fullPage = 100
/** Nobody has more; a service that always promises another page must not keep the app asking. */
const mostPages = 50

/** The teams of the account, the one that was used last in front. */
export async function fetchAllTeams(asker: Asker): Promise<TeamSummary[]> {
  const teams = new Map<string, TeamSummary>()
  for (let page = 1; page <= mostPages; page++) {
    const data = await answerFor(asker, fetchTeams(asker.loginToken, page))
    const { entries, hasMore } = parseTeamsPage(data, page, hostFor('images'))
    for (const team of entries) teams.set(team.id, team)
    if (!hasMore) break
  }
  return lastUsedFirst([...teams.values()])
}

function parseTeamsPage(data: unknown, page: number, imagesHost: string) {
  const { list, teams, items, pagination } = coerceObject(data)
  const rows = Array.isArray(data) ? data : (list ?? teams ?? items)
  if (!Array.isArray(rows)) throw new SpaceError('failed')
  const pages = countOrNull(coerceObject(pagination).total_page)
  return {
    entries: rows.flatMap((row) => parseTeamSummary(row, imagesHost) ?? []),
    hasMore: pages === null ? rows.length === fullPage : page < pages,
  }
}

export function lastUsedFirst(teams: readonly TeamSummary[]): TeamSummary[] {
  const lastUsed = teams.find(({ isLastUsed }) => isLastUsed)
  return lastUsed ? [lastUsed, ...teams.filter((team) => team !== lastUsed)] : [...teams]
}
