import { finiteNumberOr, isJsonObject } from '@/common/json'
import { parseTeamRole } from '@/common/team/teamSummary'
import type { TeamRole } from '@/store/workspaceSession'

/** What the user may do in the current team, and how many are in it. */
export interface TeamOverview {
  role: TeamRole
  canInvite: boolean
  canManageMembers: boolean
  /** Null when the service doesn't tell. */
  members: number | null
}

export function readTeamOverview(data: unknown): TeamOverview | null {
  if (!isJsonObject(data)) return null
  const { permissions, member_count } = data
  const role = parseTeamRole(data)
  const isManager = role === 'owner' || role === 'admin'
  const may = (right: string) =>
    Array.isArray(permissions) ? permissions.includes(right) : isManager
  const team = isJsonObject(data.team) ? data.team : data
  const members = finiteNumberOr(member_count ?? team.active_member_count, -1)
  return {
    role,
    canInvite: may('team.invites.manage'),
    canManageMembers: may('team.members.manage'),
    members: members < 0 ? null : members,
  }
}
