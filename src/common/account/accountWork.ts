import { isConnected } from '@/platform/plugins/ts-networkInfo'
import { loginIdentity } from '@/store/spaceIdentity'
import type { ApiResponse } from '../request'
import { sendInSpace, type SpaceWrite, type WriteGuard } from '../team/spaceWork'

/** Of their own account, people may change everything. */
const ownAccount: WriteGuard = {
  identity: loginIdentity,
  online: isConnected,
  authorize: async () => true,
  denied: async () => false,
}

/**
 * Every write to the account itself goes out from here, by the rules of `sendInSpace`. Only another
 * login stops it: the user may go to another space meanwhile.
 */
export function sendForAccount(
  send: Parameters<typeof sendInSpace>[1],
  write: SpaceWrite,
): Promise<ApiResponse | null> {
  return sendInSpace('edit', send, write, ownAccount)
}
