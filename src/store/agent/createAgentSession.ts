import { AgentApi } from '@/common/agent/agentApi'
import { trackAgentEvent } from '@/common/agent/agentAnalytics'
import { openTaskEventStream } from '@/common/agent/taskEvents'
import { currentLocale } from '@/common/i18n'
import { checkTeamAccess, explainTeamDenial, reportTeamAccessError } from '@/common/team/teamAccess'
import {
  assertWorkspaceContext,
  captureWorkspaceContext,
  WorkspaceAccessError,
} from '@/common/team/workspaceContext'
import { isConnected } from '@/platform/plugins/ts-networkInfo'
import { readAgentOwner } from './agentOwner'
import {
  agentInputPreferences,
  agentWebSearchPreference,
  loadAgentInputPreferences,
} from './agentPreferences'
import type { AgentContext, AgentSession } from './agentSession'
import { buildAgentSession } from './buildAgentSession'

export interface AgentSessionOptions {
  /** In place of the assistant's own endpoints. Questions still go through it after their page has closed. */
  api?: AgentApi
  /**
   * Throws with the reason when nothing may be asked now. What it lets pass is sent, also when the page
   * closes meanwhile.
   */
  beforeAuthorize?: () => void | Promise<void>
}

const sources = { global: 'agent', audio: 'detail', recording: 'recording' } as const

/** Does nothing before its `resume`. Who drops it calls `reset` and `pause`. */
export function createAgentSession(
  context: AgentContext,
  { api = AgentApi, beforeAuthorize }: AgentSessionOptions = {},
): AgentSession {
  loadAgentInputPreferences()
  return buildAgentSession(context, {
    track: (event, properties) => trackAgentEvent(sources[context.kind], event, properties),
    owner: readAgentOwner,
    online: isConnected,
    locale: currentLocale,
    inputPreferences: agentInputPreferences,
    webSearchPreference: agentWebSearchPreference,
    api,
    stream: openTaskEventStream,
    denied: () => explainTeamDenial('send'),
    authorize: () => authorizeQuestion(beforeAuthorize),
  })
}

async function authorizeQuestion(beforeAuthorize?: AgentSessionOptions['beforeAuthorize']) {
  await beforeAuthorize?.()
  const context = captureWorkspaceContext()
  assertWorkspaceContext(context)
  try {
    await checkTeamAccess(context, 'send')
  } catch (failure) {
    if (failure instanceof WorkspaceAccessError) reportTeamAccessError(failure)
    throw failure
  }
  assertWorkspaceContext(context)
}

let homeSession: AgentSession | undefined

/** That of the home page, over the whole library: one for as long as the app runs. */
export function globalAgentSession(): AgentSession {
  homeSession ??= createAgentSession({ kind: 'global' })
  homeSession.syncOwner()
  return homeSession
}
