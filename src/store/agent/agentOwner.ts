import { captureWorkspaceContext, workspaceScopeKey } from '@/common/team/workspaceContext'
import { spaceIdentity } from '../spaceIdentity'
import { userInfo } from '../userInfo'
import { isWorkspaceReady } from '../workspaceSession'

/** Whose assistant it is, as read at one moment. */
export interface AgentOwner {
  /**
   * Another one once somebody else is signed in, or the space or the server is another. A renewed
   * token changes nothing.
   */
  key: string
  /** Names account, space and server in what the phone keeps. */
  cacheScope: string
  /** Of the space at that moment. Requests take that of their own. */
  token: string
  /** Address of the API. */
  server: string
  loggedIn: boolean
  /** It is known which space the user works in. */
  ready: boolean
}

/** Computations that read it follow every change. */
export function readAgentOwner(): AgentOwner {
  const context = captureWorkspaceContext()
  const { token, server, loginToken } = context
  return {
    key: String(spaceIdentity()),
    cacheScope: workspaceScopeKey(context),
    token,
    server,
    loggedIn: userInfo.isLogin && loginToken !== '',
    ready: isWorkspaceReady() && token !== '',
  }
}

/** What began for this owner can go on. */
export const isAgentOwnerCurrent = ({ key }: AgentOwner): boolean => key === readAgentOwner().key
