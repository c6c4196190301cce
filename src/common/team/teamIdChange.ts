import { moveTeamDrafts } from '@/store/drafts'
import { LocalListStore, patchRecord } from '@/store/localRecords/localList'
import { recorderScope, rememberRecorderScope } from '@/store/localRecords/recorderScope'
import {
  newestTeamId,
  newestToken,
  replaceTeamId,
  teamSession,
  type TeamRole,
} from '@/store/workspaceSession'
import { hostFor } from '../hosts'
import { coerceObject, isJsonObject, jsonString, oneOf, trimmedString } from '../json'
import { isOnlyInvited, noteInvitedEntry } from './invitedTeam'
import { resolveTeamAvatarUrl } from './teamSummary'
import { readWorkspaceScope, workspaceScopeKey } from './workspaceContext'

const readRole = oneOf<TeamRole, null>(['owner', 'admin', 'member', 'guest'], null)

/** The team goes by another ID: nothing that the phone keeps for it is left behind. */
export function changeTeamId(from: string, to: string) {
  const server = hostFor('api')
  moveTeamDrafts(from, to)
  replaceTeamId(server, from, to)
  if (isOnlyInvited(from)) noteInvitedEntry(to)
  const renamed = (text: string) => {
    const scope = readWorkspaceScope(text)
    return scope?.teamId === from && scope.server === server ? workspaceScopeKey(scope) : text
  }
  rememberRecorderScope(renamed(recorderScope()))
  for (const { id, creation_scope = '' } of LocalListStore.list) {
    const scope = renamed(creation_scope)
    if (scope !== creation_scope) patchRecord(id, { creation_scope: scope })
  }
}

/**
 * Others may have changed the current team since, or the user's role in it: what the service tells of them
 * decides.
 */
export function followTeam(token: string, answer: unknown) {
  const { teamId, token: current } = teamSession
  const data = coerceObject(answer)
  const team = isJsonObject(data.team) ? data.team : data
  const told = trimmedString(team.public_id) || trimmedString(team.organization_id)
  if (!teamId || newestToken(token) !== current) return
  const { role } = coerceObject(data.current_member)
  teamSession.role = readRole(role ?? team.current_user_role) ?? teamSession.role
  teamSession.teamName = trimmedString(team.name) || teamSession.teamName
  const picture = jsonString(team, 'logo_url')
  if (picture !== null) teamSession.avatar = resolveTeamAvatarUrl(picture, hostFor('images'))
  // An older answer may still have the ID of before.
  if (told && newestTeamId(told) !== teamId) changeTeamId(teamId, told)
}
