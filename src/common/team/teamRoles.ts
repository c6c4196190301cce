import { coerceObject } from '../json'
import type { TeamOperation } from './teamAccessTexts'

const ownerOperations: TeamOperation[] = ['role', 'transfer', 'dissolve']
const managerOperations: TeamOperation[] = [
  'inviteMembers',
  'refreshInvitation',
  'viewSettings',
  'manageMembers',
  'disableMember',
  'enableMember',
  'removeMember',
  'settings',
  'purge',
  'clearTrash',
]

/** What an answer about a team says of the user's own part in it. */
export interface TeamMembership {
  isActive: boolean
  isDisabled: boolean
  isOwner: boolean
  /** Owners are managers, too. */
  isManager: boolean
}

export function readMembership(team: unknown): TeamMembership {
  const { role, status } = coerceObject(coerceObject(team).current_member)
  const isOwner = role === 'owner'
  return {
    isActive: status === 'active',
    isDisabled: status === 'disabled',
    isOwner,
    isManager: isOwner || role === 'admin',
  }
}

export function isForOwner(operation: TeamOperation): boolean {
  return ownerOperations.includes(operation)
}

/** Every active member may do what isn't kept for owners or managers. */
export function mayDo(operation: TeamOperation, { isActive, isOwner, isManager }: TeamMembership) {
  if (isForOwner(operation)) return isActive && isOwner
  return isActive && (isManager || !managerOperations.includes(operation))
}
