import { resetTeamSession, saveWorkspaceChoice, workspaceBoot } from '@/store/workspaceSession'
import { selectPersonalContext } from './teamApi'
import type { WorkspaceContext } from './workspaceContext'

/**
 * From now on the account works in its personal space. The service hears of it, but nobody waits
 * for its answer: also offline, everybody has a place to record.
 */
export function enterPersonalSpace({
  account,
  server,
  loginToken,
}: Pick<WorkspaceContext, 'account' | 'server' | 'loginToken'>) {
  resetTeamSession()
  saveWorkspaceChoice(account, server, '')
  workspaceBoot.status = 'ready'
  void selectPersonalContext(loginToken)
}
