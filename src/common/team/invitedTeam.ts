import { storedText } from '@/common/storedText'
import { removeStorage, writeStorage } from '@/platform/storage'

/**
 * Who follows an invitation doesn't mean to bring their recordings along: what is on their phone goes
 * into the team by itself only once they have picked the team themselves.
 */
const key = 'team_entered_by_invitation'

export function noteInvitedEntry(teamId: string) {
  writeStorage(key, teamId)
}

export function noteSpacePicked(teamId: string) {
  if (isOnlyInvited(teamId)) removeStorage(key)
}

export function isOnlyInvited(teamId: string): boolean {
  return teamId !== '' && storedText(key) === teamId
}
