import { reactive, toRaw } from 'vue'
import type { AgentApi } from '@/common/agent/agentApi'
import { toAgentFailure } from '@/common/agent/agentFailure'
import type { AgentEvent } from '@/common/agent/agentAnalytics'
import { isArriving } from '@/common/agent/agentMessages'
import type { AgentFailure, AgentMessage } from '@/common/agent/agentRecords'
import type { openTaskEventStream } from '@/common/agent/taskEvents'
import type { ApiResponse } from '@/common/request'
import { sendInSpace, type SpaceWrite, type WriteGuard } from '@/common/team/spaceWork'
import type { AgentOwner } from './agentOwner'
import type { agentInputPreferences, agentWebSearchPreference } from './agentPreferences'
import type { AgentContext } from './agentSession'
import { freshSessionFields, type AgentSessionState } from './agentSessionState'

/** What a session needs of the app. */
export interface AgentSessionHooks {
  track: (event: AgentEvent, properties?: Record<string, unknown>) => void
  owner: () => AgentOwner
  online: () => boolean
  locale: () => string
  inputPreferences: typeof agentInputPreferences
  webSearchPreference: typeof agentWebSearchPreference
  api: AgentApi
  stream: typeof openTaskEventStream
  /** After the service has refused a question: tells the user why, where the app knows it. */
  denied: () => Promise<unknown>
  /** Before a question is sent. Throws with the reason when it must not be. */
  authorize: () => Promise<void>
}

export type SessionCore = ReturnType<typeof createSessionCore>

/** What the files of one session share. Its bookkeeping starts anew with every conversation. */
export function createSessionCore(context: AgentContext, hooks: AgentSessionHooks) {
  const state: AgentSessionState = reactive({
    ...freshSessionFields(),
    get thinkingStrength() {
      return hooks.inputPreferences.thinkingStrength
    },
    get modelCode(): string {
      const { modelCode } = hooks.inputPreferences
      return this.models.some(({ code }) => code === modelCode) ? modelCode : this.defaultModelCode
    },
  })
  let owner = hooks.owner()
  let generation = 0
  let isActive = false
  const resets: ((keepLists: boolean) => void)[] = []

  /** For `latestRun`: the same while its owner looks at the same conversation; NaN equals nothing. */
  const moment = () => (owner.key === hooks.owner().key ? generation : NaN)

  /** Take it before waiting: it tells whether the answer still counts. */
  function visit() {
    const begun = moment()
    return () => begun === moment()
  }

  const failureOf = (reply?: ApiResponse, isUncertain = false): AgentFailure =>
    toAgentFailure(reply, isUncertain, hooks.online())

  /** Whether the service can be asked at all. If not, the chat says why. */
  function canAct(): boolean {
    const { loggedIn, ready } = hooks.owner()
    const kind = !loggedIn || !ready ? 'login' : hooks.online() ? '' : 'offline'
    if (kind) state.error = { kind, message: '' }
    return !kind
  }

  const guard: WriteGuard = {
    identity: () => hooks.owner().key,
    online: hooks.online,
    authorize: async () => true,
    denied: async () => false,
  }

  /** Of what belongs to the user alone: the space has no say in it. */
  const write = (what: SpaceWrite, send: () => Promise<ApiResponse>) =>
    sendInSpace('send', send, what, guard)

  /** Rejects with the reason when the space or the page doesn't let the user ask. */
  const writeQuestion = (send: () => Promise<ApiResponse | null>) =>
    sendInSpace('send', send, undefined, {
      ...guard,
      authorize: () => hooks.authorize().then(() => true),
      // The chat tells it as well.
      denied: () => hooks.denied().then(() => false),
    })

  function track(event: AgentEvent, properties: Record<string, unknown> = {}) {
    hooks.track(event, { conversation_id: state.conversationId || undefined, ...properties })
  }

  function reset(keepLists = false) {
    const { conversations, historyMore, models, defaultModelCode, webSearchAvailable } = state
    const isKept = keepLists && owner.key === hooks.owner().key
    for (const forget of resets) forget(isKept)
    generation++
    owner = hooks.owner()
    Object.assign(
      state,
      freshSessionFields(),
      isKept && {
        conversations,
        historyMore,
        models,
        defaultModelCode,
        webSearchAvailable,
      },
    )
  }

  function syncOwner() {
    const now = hooks.owner()
    if (now.key === owner.key) {
      owner = now
      return
    }
    // Who had to sign in to send a question still has it.
    const draft = owner.loggedIn ? '' : state.draft
    reset()
    state.draft = draft
  }

  return {
    context,
    hooks,
    state,
    /** Who the conversation belongs to. */
    owner: () => owner,
    moment,
    visit,
    failureOf,
    canAct,
    write,
    writeQuestion,
    track,
    reset,
    syncOwner,
    /** For what has bookkeeping of its own. */
    whenReset: (forget: (keepLists: boolean) => void) => void resets.push(forget),
    isActive: () => isActive,
    setActive: (value: boolean) => void (isActive = value),
  }
}

/** Looking for them makes nobody follow all messages, of which there may be a thousand. */
function findMessages(
  { messages }: AgentSessionState,
  fits: (message: AgentMessage) => boolean,
): AgentMessage[] {
  return toRaw(messages)
    .flatMap((message, at) => (fits(toRaw(message)) ? [at] : []))
    .map((at) => messages[at])
    .filter((message) => message !== undefined)
}

export const findMessage = (state: AgentSessionState, messageId: string) =>
  findMessages(state, ({ id }) => id === messageId)[0]

/** The question and the answers of a task. */
export const messagesOfTask = (state: AgentSessionState, id: string) =>
  id ? findMessages(state, ({ taskId }) => taskId === id) : []

export const findQuestion = (state: AgentSessionState, taskId: string) =>
  messagesOfTask(state, taskId).find(({ role }) => role === 'user')

/** As the service has stored it. */
export const findAnswer = (state: AgentSessionState, taskId: string) =>
  messagesOfTask(state, taskId).find(
    (message) => message.role === 'assistant' && !isArriving(message),
  )

/** Asking again would not help. */
export const isRefused = ({ error }: Pick<AgentSessionState, 'error'>): boolean =>
  error.kind === 'login' || error.kind === 'forbidden'
