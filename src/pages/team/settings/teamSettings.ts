import { hostFor, webLocalePrefix } from '@/common/hosts'
import { coerceObject, isJsonObject, oneOf, trimmedString } from '@/common/json'
import { SpaceError } from '@/common/team/spaceError'
import { resolveTeamAvatarUrl } from '@/common/team/teamSummary'

/** The current team, for those who run it. */
export interface TeamSettingsModel {
  /** The team ID. */
  publicId: string
  name: string
  /** URL of the picture, or "". */
  avatar: string
  /** The team's link. */
  homeUrl: string
  canEdit: boolean
  canEditId: boolean
  /** Only they give the team away or end it. */
  isOwner: boolean
  /** What the user is called among the members. */
  currentId: string
  role: 'owner' | 'admin'
}

const readRole = oneOf<'owner' | 'admin', null>(['owner', 'admin'], null)

/** Of the answer that tells about the current team. Throws a `SpaceError`. */
export function parseTeamSettings(data: unknown): TeamSettingsModel {
  const answer = coerceObject(data)
  const team = isJsonObject(answer.team) ? answer.team : answer
  const member = coerceObject(answer.current_member)
  const { permissions } = answer
  const role = readRole(member.role ?? team.current_user_role ?? team.role)
  if (!role) throw new SpaceError('forbidden')
  const publicId = trimmedString(team.public_id) || trimmedString(team.organization_id)
  if (!publicId) throw new SpaceError('failed')
  const isEnabled = member.status !== 'disabled'
  const mayEdit = !Array.isArray(permissions) || permissions.includes('team.settings.manage')
  const canEdit = mayEdit && isEnabled
  return {
    publicId,
    name: trimmedString(team.name) || '—',
    avatar: resolveTeamAvatarUrl(trimmedString(team.logo_url), hostFor('images')),
    homeUrl: homeUrlOf(publicId),
    canEdit,
    canEditId: canEdit && team.organization_id_changeable !== false,
    isOwner: role === 'owner' && isEnabled,
    currentId: trimmedString(member.public_id) || trimmedString(member.user_id),
    role,
  }
}

function homeUrlOf(teamId: string) {
  const website = hostFor('website').replace(/\/+$/, '')
  return `${website}/${webLocalePrefix()}${encodeURIComponent(teamId)}/home`
}
