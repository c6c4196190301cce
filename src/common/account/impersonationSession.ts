import { shallowRef } from 'vue'
import { logFor } from '@/platform/log'
import { readStorage, removeStorage, writeStorage } from '@/platform/storage'
import { coerceString, recordOf, type ReadBy } from '../json'

const { error } = logFor('common/account/impersonationSession')

const key = 'voxiny.admin_impersonation.session.v1'

/** Where a developer who signed in as somebody else comes from. */
export type AdminImpersonationSession = ReadBy<typeof readSession>
const readSession = recordOf({
  adminToken: coerceString,
  adminUserId: coerceString,
  targetUserId: coerceString,
})

export const impersonation = shallowRef(getAdminImpersonationSession())

export function getAdminImpersonationSession(): AdminImpersonationSession | undefined {
  const stored = readStorage(key)
  try {
    const session = readSession(typeof stored === 'string' && stored ? JSON.parse(stored) : stored)
    return isWhole(session) ? session : undefined
  } catch {
    // The failure would quote the token.
    error('getAdminImpersonationSession failed')
    return undefined
  }
}

export function isWhole(session: AdminImpersonationSession): boolean {
  return Object.values(session).every(Boolean)
}

export function startImpersonation(session: AdminImpersonationSession) {
  writeStorage(key, JSON.stringify(session))
  impersonation.value = session
}

/** For whoever changed the storage by hand. */
export function rereadImpersonation() {
  impersonation.value = getAdminImpersonationSession()
}

/** Nothing of the developer's login stays behind. */
export function endImpersonation() {
  removeStorage(key)
  impersonation.value = undefined
}
