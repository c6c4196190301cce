/*
 * Wires the parts of a session together and puts their methods into one object. Each part gets the
 * shared `core`, or just the hooks in the hydrator's case, along with the parts it calls, so the
 * order of creation follows these dependencies. Where two parts need each other, the earlier one
 * gets a function that looks up the later one when called. Parts that no other part needs are
 * created directly in the returned object.
 */
import type { AgentContext, AgentSession } from './agentSession'
import { createConversationPlace } from './conversationPlace'
import { createEarlierTasks } from './earlierTasks'
import { createAgentResourceHydrator } from './resourceHydrator'
import { createInteractionController } from './interactionController'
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
import { createUnsentQuestions } from './unsentQuestions'

/** A session of its parts, from those that need nobody to those that use them. */
export function buildAgentSession(context: AgentContext, hooks: AgentSessionHooks): AgentSession {
  const core = createSessionCore(context, hooks)
  const hydrator = createAgentResourceHydrator(hooks)
  // Ties the hydrator to the session's reset, as it is made from the hooks alone and doesn't know
  // the core.
  core.whenReset(hydrator.reset)
  const connection = createTaskConnection(core)
  const reports = createTaskReports(core)
  const unclear = createUnclearQuestion(core)
  const unsent = createUnsentQuestions(core)
  const place = createConversationPlace(core)
  const models = createSessionModels(core)
  const resources = createSessionResources(core, hydrator)
  // `goOn` uses `earlier`, `refresh` and `stream`, which don't exist yet at this point. This works
  // as long as the controller calls it only later, not while it is being created.
  const interactions = createInteractionController(core, (taskId) => goOn(taskId))
  const processes = createSessionProcesses(core, reports, interactions)
  const messages = createSessionMessages(core, processes, hydrator)
  const earlier = createEarlierTasks(core, processes, messages)
  const { loadArtifacts } = resources
  // `conversations` is created last, because it needs the recovery, which in turn needs the task
  // parts. Reading its method here without the arrow function would throw.
  const leaveDeleted = () => conversations.leaveDeleted()
  const taskParts = { connection, reports, processes, messages, loadArtifacts, leaveDeleted }
  const refresh = createTaskRefresh(core, taskParts)
  const stream = createTaskStream(core, { ...taskParts, refresh })
  // Extends the same bundle, so that recovery and sending work with the very connection, refresh
  // and stream that the task parts use.
  const questionParts = { ...taskParts, refresh, stream, unclear }
  const { loadModels } = models
  const recovery = createSessionRecovery(core, { ...questionParts, earlier, loadModels })
  const sending = createSessionSending(core, { ...questionParts, place, recovery, unsent })
  const conversations = createSessionConversations(core, place, recovery, unsent)

  /** The assistant has got its answer. */
  async function goOn(taskId: string) {
    // An answer to a task other than the one on show is followed separately and not waited for.
    // For the current task the state is fetched first, and the stream opens only if that succeeded
    // and the task isn't over.
    if (core.state.task?.id !== taskId) void earlier.follow(taskId)
    else if ((await refresh.refreshTask()) && !refresh.isOver()) stream.openStream()
  }

  // Among the spread parts a later one would silently replace a method of the same name, so names
  // must stay distinct.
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
    ...conversations,
    loadMessages: messages.loadMessages,
    loadProcess: processes.loadProcess,
    loadModels,
    ...createSessionReferences(core, sending),
    ...resources,
    ...createSessionAnswers(core),
    ...createSessionCitations(core),
    ...createSessionChoices(core, sending, models),
    // A getter, so that each read asks `sending`; a plain property would keep the value from when
    // the session was built.
    get webSearchEnabled() {
      return sending.isWebSearchOn()
    },
    loadInteractions: interactions.load,
    replyInteraction: interactions.reply,
    updateInteractionDraft: interactions.updateDraft,
  }
}
