import { isConnected } from '@/platform/plugins/ts-networkInfo'
import { refusalWords } from '../failureText'
import type { ApiResponse } from '../request'
import type { AgentFailure } from './agentRecords'

/** Why something of the assistant's can't be shown or fetched. Screens word `detail`. */
export class AgentError extends Error {
  constructor(readonly detail: AgentFailure) {
    super(detail.kind)
  }
}

type Reply = Pick<ApiResponse, 'code' | 'message'>

/** Without a reply, nothing was sent or its answer can't be read. */
export function toAgentFailure(
  reply?: Reply,
  isUncertain = false,
  isOnline = isConnected(),
): AgentFailure {
  const kind = isOnline ? kindOf(reply?.code) : 'offline'
  return { kind: isUncertain ? 'uncertain' : kind, message: reply ? refusalWords(reply) : '' }
}

/** What the service has refused, whatever the network does by now. */
export const refusalOf = (reply: Reply): AgentError =>
  new AgentError(toAgentFailure(reply, false, true))

function kindOf(code?: number) {
  if (code === 401) return 'login'
  return code === 403 || code === 404 ? 'forbidden' : 'failed'
}
