import { notWritten, written } from '@/common/lookup'
import type { ApiResponse } from '@/common/request'
import { loadActiveMembers } from '@/common/team/activeMembers'
import { captureAsker, SpaceError } from '@/common/team/spaceError'
import {
  dissolveTeam,
  fetchCurrentTeam,
  requestTeamId,
  transferTeam,
  updateTeam,
} from '@/common/team/teamApi'
import { longestTeamName } from '@/common/team/teamCreation'
import { fetchAllTeams } from '@/common/team/teamList'
import type { TeamMember } from '@/common/team/teamMembers'
import type { AskTeam } from '@/common/team/teamRequests'
import type { TeamSummary } from '@/common/team/teamSummary'
import { effectiveAuthToken } from '@/store/workspaceSession'
import { parseTeamSettings, type TeamSettingsModel } from './teamSettings'

/** What the user wants to do to the team. The confirmation is what they have typed. */
export type SettingsRequest =
  | { action: 'name' | 'id'; value: string }
  /** A file of the phone. */
  | { action: 'avatar'; path: string }
  | { action: 'transfer'; targetId: string; confirmation: string }
  | { action: 'dissolve'; confirmation: string }

/** Throws a `SpaceError` for what no team can be called. */
export function checkTyped(request: SettingsRequest) {
  if (request.action === 'name') {
    const name = request.value.trim()
    if (!name || name.length > longestTeamName) throw new SpaceError('name')
  }
  if (request.action === 'id' && !/^[\w-]{3,32}$/.test(request.value.trim())) {
    throw new SpaceError('invalidId')
  }
}

/** The team has that name or ID already. */
export function isAsWanted(request: SettingsRequest, team: TeamSettingsModel): boolean {
  if (request.action === 'name') return request.value.trim() === team.name
  return request.action === 'id' && request.value.trim() === team.publicId
}

/** The team as it is now. */
export const readSettings = async (ask: AskTeam) => parseTeamSettings(await ask(fetchCurrentTeam))

/** Who can take the team over. */
export async function loadReceivers(
  ask: AskTeam,
  { currentId }: TeamSettingsModel,
): Promise<TeamMember[]> {
  if (!currentId) throw new SpaceError('forbidden')
  const active = await loadActiveMembers(ask)
  return active.filter(({ publicId, role }) => publicId !== currentId && role !== 'owner')
}

/** Rejects with a `SpaceError` for what this team doesn't allow by now. */
export async function sendSettings(
  request: SettingsRequest,
  team: TeamSettingsModel,
  ask: AskTeam,
  /** The key of an uploaded picture. */
  upload: (path: string) => Promise<string>,
): Promise<ApiResponse> {
  const { action } = request
  const isForOwner = action === 'transfer' || action === 'dissolve'
  if (isForOwner ? !team.isOwner : !team.canEdit) throw new SpaceError('forbidden')
  if (isForOwner && request.confirmation.trim() !== team.publicId) {
    throw new SpaceError('invalidConfirmation')
  }
  if (isAsWanted(request, team)) return written()
  // Of this team, also when the user has gone to another one by the time that it is needed.
  const token = effectiveAuthToken()
  switch (action) {
    case 'name':
      return updateTeam(token, { name: request.value.trim() })
    case 'avatar': {
      const logo_url = await upload(request.path)
      return updateTeam(token, { logo_url })
    }
    case 'id':
      if (!team.canEditId) throw new SpaceError('idLocked')
      return requestTeamId(token, request.value.trim())
    case 'transfer': {
      const receivers = await loadReceivers(ask, team)
      const isPossible = receivers.some(({ publicId }) => publicId === request.targetId)
      if (!isPossible) throw new SpaceError('noReceiver')
      return transferTeam(token, team.publicId, request.targetId)
    }
    case 'dissolve':
      return dissolveTeam(token, team.publicId)
  }
}

/** What became of a change whose answer was lost; null if that can't be told. */
export async function findSettings(
  request: SettingsRequest,
  before: TeamSettingsModel,
): Promise<ApiResponse | null> {
  try {
    const isDone = await lookUpChange(request, before)
    return isDone === null ? null : isDone ? written() : notWritten
  } catch {
    return null
  }
}

async function lookUpChange(
  request: SettingsRequest,
  before: TeamSettingsModel,
): Promise<boolean | null> {
  if (request.action === 'name' || request.action === 'avatar') {
    const { code, data } = await fetchCurrentTeam(effectiveAuthToken())
    if (code !== 200) return null
    const { name, avatar } = parseTeamSettings(data)
    return request.action === 'name' ? name === request.value.trim() : avatar !== before.avatar
  }
  const teams = await fetchAllTeams(captureAsker())
  const find = (id: string): TeamSummary | undefined => teams.find((team) => team.id === id)
  const team = find(before.publicId)
  if (request.action === 'dissolve') return !team?.active
  if (request.action === 'transfer') return team ? team.role !== 'owner' : null
  // Another team of the user may have had the new ID before.
  return team ? false : find(request.value.trim()) ? true : null
}
