import { idInPath } from '../ids'
import { apiRequest } from '../request'
import { followTeam } from './teamIdChange'

/**
 * Requests about teams. Each takes its token from the caller, because an answer belongs to the space
 * that was asked, also when the user has gone to another one meanwhile.
 */

/** The team of the token, with the `current_member` that the user is there. */
export async function fetchCurrentTeam(token: string) {
  const answer = await apiRequest({ url: 'api/team', method: 'GET', header: bearing(token) })
  if (answer.code === 200) followTeam(token, answer.data)
  return answer
}

/** What the whole team has recorded and imported; without `isManager`, what the user has. */
export function fetchTeamUsage(token: string, isManager: boolean) {
  const url = isManager ? 'api/team/usage' : 'api/team/members/me/usage'
  return apiRequest({ url, method: 'GET', header: bearing(token) })
}

/** A page, from 1, of the teams that the account belongs to. */
export function fetchTeams(loginToken: string, page: number) {
  const data = { page, page_size: 100 }
  return apiRequest({ url: 'api/teams', method: 'GET', data, header: bearing(loginToken) })
}

/** `logo` is the key of an uploaded picture, or "". */
export function requestNewTeam(loginToken: string, name: string, logo: string) {
  const data = { name, ...(logo && { logo_url: logo }) }
  return apiRequest({ url: 'api/teams', method: 'POST', data, header: bearing(loginToken) })
}

/** Exchanges the login for a token of the team. */
export function switchTeam(loginToken: string, teamId: string) {
  const url = `api/teams/${idInPath(teamId)}/switch`
  return apiRequest({ url, method: 'POST', header: bearing(loginToken) })
}

/** Tells the service that the account works in its personal space again. */
export function selectPersonalContext(loginToken: string) {
  return apiRequest({
    url: 'api/user/account-config?type=account_context',
    method: 'PUT',
    data: { data: { context_type: 'personal' } },
    header: bearing(loginToken),
  })
}

/** The team's invitation. Regenerated, it ends the link that went out before. */
export function requestTeamJoinLink(token: string, regenerate: boolean) {
  const data = regenerate ? { regenerate } : null
  return apiRequest({ url: 'api/team/join-link', method: 'POST', data, header: bearing(token) })
}

/** Who invites to which team. Also the signed-out may know. */
export function previewTeamJoin(invitation: string) {
  const data = { token: invitation }
  return apiRequest({ url: 'api/team-join/preview', method: 'POST', data, header: bearing('') })
}

export function joinTeam(loginToken: string, invitation: string) {
  const data = { token: invitation }
  return apiRequest({ url: 'api/team-join', method: 'POST', data, header: bearing(loginToken) })
}

export function fetchTeamMembers(token: string, page: number, status = 'current') {
  const data = { page, page_size: 50, status }
  return apiRequest({ url: 'api/team/members', method: 'GET', data, header: bearing(token) })
}

/** A page of the files in the recycle bin, perhaps only those of one member or with a name. */
export function fetchTeamTrash(token: string, page: number, keyword = '', memberId = '') {
  const data = {
    page,
    page_size: 50,
    ...(keyword && { keyword }),
    ...(memberId && { manager_user_id: memberId }),
  }
  return apiRequest({ url: 'api/team/trash', method: 'GET', data, header: bearing(token) })
}

/** Into a folder; 0 stands for none. */
export function restoreTeamTrashItem(token: string, id: string, folderId: string | number) {
  const url = `api/team/trash/audio/${idInPath(id)}/restore`
  const data = { folder_id: folderId }
  return apiRequest({ url, method: 'POST', data, header: bearing(token) })
}

/** Begins to delete a file for good, which takes a while. */
export function purgeTeamTrashItem(token: string, id: string) {
  const url = `api/team/trash/audio/${idInPath(id)}`
  return apiRequest({ url, method: 'DELETE', header: bearing(token) })
}

export function fetchTeamFolders(token: string, page: number) {
  const data = { page, page_size: 100, sort_type: 'created_at_desc' }
  return apiRequest({ url: 'api/folders', method: 'GET', data, header: bearing(token) })
}

/** Changes the role or the status of a member, or removes them. */
export function requestMemberAction(
  token: string,
  memberId: string,
  action: 'role' | 'status' | 'remove',
  data: object,
) {
  const url = `api/team/members/${idInPath(memberId)}/${action}`
  return apiRequest({
    url,
    method: action === 'remove' ? 'POST' : 'PUT',
    data,
    header: bearing(token),
  })
}

/** What only this team calls the user and shows of them. `avatar` is the key of an uploaded picture. */
export function updateMemberProfile(
  token: string,
  change: { display_name: string } | { avatar: string },
) {
  const url = 'api/team/members/me/profile'
  return apiRequest({ url, method: 'PUT', data: change, header: bearing(token) })
}

/** Changes the given fields and leaves the others. */
export function updateTeam(token: string, changes: { name?: string; logo_url?: string }) {
  return apiRequest({ url: 'api/team', method: 'PATCH', data: changes, header: bearing(token) })
}

/** A team can have another ID once. */
export function requestTeamId(token: string, teamId: string) {
  const url = 'api/team/organization-id'
  const data = { new_organization_id: teamId }
  return apiRequest({ url, method: 'PUT', data, header: bearing(token) })
}

/** Gives the team to another member. `teamId` confirms which one is meant. */
export function transferTeam(token: string, teamId: string, memberId: string) {
  const url = 'api/team/ownership-transfer'
  const data = { target_user_id: memberId, confirm_organization_id: teamId }
  return apiRequest({ url, method: 'POST', data, header: bearing(token) })
}

/** Ends the team and deletes all that it has. `teamId` confirms which one is meant. */
export function dissolveTeam(token: string, teamId: string) {
  const url = 'api/team/dissolve'
  const data = { confirm_organization_id: teamId }
  return apiRequest({ url, method: 'POST', data, header: bearing(token) })
}

function bearing(token: string) {
  return { Authorization: token && `Bearer ${token}` }
}
