import { coerceObject, isJsonObject, oneOf, trimmedString } from '@/common/json'
import { SpaceError } from '@/common/team/spaceError'
import type { TeamRole } from '@/store/workspaceSession'

/** What the user is in the current team. */
export interface TeamProfile {
  publicId: string
  name: string
  /** URL of the picture, or "". */
  avatar: string
  teamName: string
  role: TeamRole
}

/** What the account shows of the user where the team has nothing of its own. */
export interface ProfileFallback {
  name: string
  avatar: string
}

const readRole = oneOf<TeamRole, null>(['owner', 'admin', 'member', 'guest'], null)

/** Of the answer that tells about the current team. Throws a `SpaceError`. */
export function parseTeamProfile(
  data: unknown,
  fallback: ProfileFallback,
  imageBase: string,
): TeamProfile {
  const answer = coerceObject(data)
  const team = isJsonObject(answer.team) ? answer.team : answer
  const member = coerceObject(answer.current_member)
  const role = readRole(member.role ?? team.current_user_role ?? team.role)
  const isActive = (member.status ?? 'active') === 'active'
  if (!role || !isActive) throw new SpaceError('forbidden')
  const { publicId, name, avatar } = readProfileFields(member, imageBase)
  if (!publicId) throw new SpaceError('failed')
  return {
    publicId,
    name: name || fallback.name || publicId,
    avatar: avatar || fallback.avatar,
    teamName: trimmedString(team.name) || '—',
    role,
  }
}

/** As the service tells them of a member; "" where it doesn't. */
export function readProfileFields(record: unknown, imageBase: string) {
  const { public_id, user_id, display_name, avatar_url, avatar } = coerceObject(record)
  return {
    publicId: trimmedString(public_id) || trimmedString(user_id),
    name: trimmedString(display_name),
    avatar: resolveMemberAvatarUrl(trimmedString(avatar_url) || trimmedString(avatar), imageBase),
  }
}

/** The service names pictures by an address or by their path on the images host, `base`. */
export function resolveMemberAvatarUrl(path: string, base: string): string {
  if (!path || /^https?:\/\//i.test(path)) return path
  return `${base.replace(/\/+$/, '')}/${path.replace(/^\/+/, '')}`
}
