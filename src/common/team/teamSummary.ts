import { privateFilesHost } from '@/config/settings'
import type { TeamRole } from '@/store/workspaceSession'
import {
  coerceBoolean,
  coerceObject,
  countOrZero,
  isJsonObject,
  oneOf,
  trimmedString,
  type Reader,
} from '../json'

/** A team in the list of those that the account belongs to. */
export interface TeamSummary {
  id: string
  name: string
  /** URL of the picture, or "". */
  avatar: string
  /** The user's own. */
  role: TeamRole
  memberCount: number
  isLastUsed: boolean
  /** False when the user can't go in: they are disabled there, have left, or the team has ended. */
  active: boolean
}

const closedStatuses = ['disabled', 'left', 'removed', 'dissolved']
const readRole: Reader<TeamRole> = oneOf(['owner', 'admin', 'guest'], 'member')

/** The user's own role, from the record of a team or from all that is told of the current one. */
export function parseTeamRole(data: unknown): TeamRole {
  const answer = coerceObject(data)
  if (isJsonObject(answer.current_member)) return readRole(answer.current_member.role)
  const team = isJsonObject(answer.team) ? answer.team : answer
  return readRole(team.current_user_role ?? team.role)
}

/** Null for a record without an id. */
export function parseTeamSummary(record: unknown, imagesHost: string): TeamSummary | null {
  const team = coerceObject(record)
  const id = trimmedString(team.public_id) || trimmedString(team.organization_id)
  if (!id) return null
  return {
    id,
    name: trimmedString(team.name) || id,
    avatar: resolveTeamAvatarUrl(trimmedString(team.logo_url), imagesHost),
    role: parseTeamRole(team),
    memberCount: countOrZero(team.active_member_count),
    isLastUsed: coerceBoolean(team.is_last_used),
    active: !closedStatuses.includes(trimmedString(team.status)),
  }
}

/** The service names pictures by an address or by their key. */
export function resolveTeamAvatarUrl(key: string, imagesHost: string): string {
  if (!key || /^https?:\/\//i.test(key)) return key
  const isPrivate = key.startsWith('app/web/origin/') && privateFilesHost !== ''
  const host = isPrivate ? privateFilesHost : imagesHost
  return `${host.replace(/\/+$/, '')}/${key.replace(/^\/+/, '')}`
}
