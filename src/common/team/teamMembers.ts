import {
  coerceObject,
  countOrNull,
  isJsonObject,
  oneOf,
  trimmedString,
  type JsonObject,
  type Reader,
} from '../json'
import type { TeamRole } from '@/store/workspaceSession'
import { SpaceError } from './spaceError'

/** What the user may do with the members of the current team. */
export interface TeamMemberContext {
  /** As a member; see `memberPublicId`. */
  currentId: string
  role: 'owner' | 'admin'
  canInvite: boolean
  /** How many members there are. */
  total: number
}

export interface TeamMember {
  publicId: string
  name: string
  /** URL of the picture, or "". */
  avatar: string
  role: TeamRole
  status: 'active' | 'disabled' | 'pending'
  /** It is the user. */
  current: boolean
}

export interface TeamMemberPage {
  members: TeamMember[]
  /** Another page follows. */
  more: boolean
  /** Null when the service doesn't tell. */
  total: number | null
}

export type MemberAction = 'role' | 'status' | 'remove'

/** What the service answers with at once. */
export const memberPageSize = 50

/** Rejects members who manage nobody. */
export function parseTeamMemberContext(data: unknown): TeamMemberContext {
  const answer = coerceObject(data)
  const team = isJsonObject(answer.team) ? answer.team : answer
  const member = coerceObject(answer.current_member)
  const { permissions, member_count } = answer
  const currentId = memberPublicId(member)
  const role = parseMemberRole(member.role ?? team.current_user_role)
  const isAllowed = (right: string) => !Array.isArray(permissions) || permissions.includes(right)
  const isManager = role === 'owner' || role === 'admin'
  const mayManage = isManager && isAllowed('team.members.manage')
  if (!currentId || member.status === 'disabled' || !mayManage) throw new SpaceError('forbidden')
  return {
    currentId,
    role,
    canInvite: isAllowed('team.invites.manage'),
    total: nonNegativeInteger(member_count ?? team.active_member_count),
  }
}

/** One page, from 1, of the list; without a single member whom the service doesn't name. */
export function parseTeamMemberPage(
  data: unknown,
  currentId: string,
  page: number,
  pageSize: number,
  account: string,
): TeamMemberPage {
  const { list, pagination } = coerceObject(data)
  const records: unknown = Array.isArray(data) ? data : list
  if (!Array.isArray(records)) throw new SpaceError('failed')
  const isCurrent = (id: string, user: string) =>
    id === currentId || (account !== '' && user === account)
  const members = records.map(coerceObject).flatMap((record) => {
    const id = memberPublicId(record)
    if (!id) throw new SpaceError('failed')
    if (record.status === 'removed' || record.status === 'left') return []
    return readMember(record, id, isCurrent(id, trimmedString(record.user_id)))
  })
  const { total, total_page } = coerceObject(pagination)
  const isCounted = total_page !== undefined && total_page !== null
  return {
    members,
    more: isCounted ? page < nonNegativeInteger(total_page) : records.length === pageSize,
    total: total === undefined || total === null ? null : nonNegativeInteger(total),
  }
}

function readMember(record: JsonObject, publicId: string, current: boolean): TeamMember {
  const { display_name, name, email, avatar_url, avatar, role, status } = record
  return {
    publicId,
    name: [display_name, name, email].map(trimmedString).find(Boolean) ?? publicId,
    avatar: trimmedString(avatar_url) || trimmedString(avatar),
    role: parseMemberRole(role),
    status: readStatus(status),
    current,
  }
}

const readStatus: Reader<TeamMember['status']> = oneOf(['active', 'disabled'], 'pending')

/** Of people in a team's list, whoever isn't known to be more is a guest. */
const parseMemberRole: Reader<TeamRole> = oneOf(['owner', 'admin', 'member'], 'guest')

const memberPublicId = (record: JsonObject) =>
  trimmedString(record.public_id) || trimmedString(record.user_id)

const nonNegativeInteger = (value: unknown) => Math.trunc(countOrNull(value) ?? 0)

/** Whether the user may do this with a member. The service decides it again. */
export function memberActionRules(
  context: TeamMemberContext | null,
  member: TeamMember,
  action: MemberAction,
): boolean {
  if (!context?.currentId || member.status === 'pending') return false
  if (member.current || member.publicId === context.currentId) return false
  if (context.role === 'owner') return member.role === 'admin' || member.role === 'member'
  return action !== 'role' && member.role === 'member'
}
