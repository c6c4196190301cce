import type { AgentContext, AgentSession } from './agentSession'
import { createConversationPlace } from './conversationPlace'
import { createAgentResourceHydrator } from './resourceHydrator'
import { createSessionAnswers } from './sessionAnswers'
import { createSessionCitations } from './sessionCitations'
import { createSessionConversations } from './sessionConversations'
import { createSessionCore, type AgentSessionHooks } from './sessionCore'
import { createSessionMessages } from './sessionMessages'
import { createSessionChoices, createSessionModels } from './sessionModels'
import { createSessionProcesses } from './sessionProcesses'
import { createSessionRecovery } from './sessionRecovery'
import { createSessionReferences } from './sessionReferences'
import { createSessionRepeats } from './sessionRepeats'
import { createSessionResources } from './sessionResources'
import { createSessionSending } from './sessionSending'
import { createTaskConnection } from './taskConnection'
import { createTaskRefresh } from './taskRefresh'
import { createTaskReports } from './taskReports'
import { createTaskStream } from './taskStream'
import { createUnclearQuestion } from './unclearQuestion'

/** A session of its parts, from those that need nobody to those that use them. */
export function buildAgentSession(context: AgentContext, hooks: AgentSessionHooks): AgentSession {
  const core = createSessionCore(context, hooks)
  const hydrator = createAgentResourceHydrator(hooks)
  core.whenReset(hydrator.reset)
  const connection = createTaskConnection(core)
  const reports = createTaskReports(core)
  const unclear = createUnclearQuestion(core)
  const place = createConversationPlace(core)
  const models = createSessionModels(core)
  const resources = createSessionResources(core, hydrator)
  const processes = createSessionProcesses(core, reports)
  const messages = createSessionMessages(core, processes, hydrator)
  const following = { connection, reports, processes, messages, ...resources }
  const refresh = createTaskRefresh(core, following)
  const stream = createTaskStream(core, { ...following, refresh })
  const caughtUp = { ...following, ...models, refresh, stream, unclear }
  const recovery = createSessionRecovery(core, caughtUp)
  const sending = createSessionSending(core, { ...caughtUp, place, recovery })
  const choices = createSessionChoices(core, sending, models)

  return {
    state: core.state,
    track: core.track,
    busy: sending.busy,
    syncOwner: core.syncOwner,
    reset: core.reset,
    pause: recovery.pause,
    resume: recovery.resume,
    recover: recovery.recover,
    send: sending.send,
    ...createSessionRepeats(core, connection, refresh, sending),
    ...createSessionConversations(core, place, recovery),
    loadMessages: messages.loadMessages,
    loadProcess: processes.loadProcess,
    loadModels: models.loadModels,
    ...createSessionReferences(core, sending),
    ...resources,
    ...createSessionAnswers(core),
    ...createSessionCitations(core),
    selectMode: choices.selectMode,
    selectModel: choices.selectModel,
    get webSearchEnabled() {
      return sending.isWebSearchOn()
    },
    setWebSearchEnabled: choices.setWebSearchEnabled,
    // The assistant asks nothing of the user yet.
    loadInteractions: async () => false,
    replyInteraction: async () => {},
    updateInteractionDraft: () => {},
  }
}
