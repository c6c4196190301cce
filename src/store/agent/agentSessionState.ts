import { freshInteractions, type InteractionState } from '@/common/agent/agentInteractions'
import {
  noFailure,
  type AgentConversation,
  type AgentFailure,
  type AgentMessage,
  type AgentModel,
  type AgentResource,
  type AgentTask,
} from '@/common/agent/agentRecords'

/** What a chat shows. */
export interface AgentSessionState {
  conversationId: string
  title: string
  /** As typed so far. Screens write only this and `resources`. */
  draft: string
  defaultModelCode: string
  models: readonly AgentModel[]
  modelsLoading: boolean
  modelsError: AgentFailure
  webSearchAvailable: boolean
  /** What the next question refers to. */
  resources: readonly AgentResource[]
  /** Oldest first. The objects stay the same, so that screens keep what they have drawn. */
  messages: AgentMessage[]
  /** The question while it is being sent. */
  optimistic: AgentMessage | null
  /** The latest of the conversation. */
  task: AgentTask | null
  interactions: InteractionState
  /** As much of the answer as has come, until its message is there. */
  answer: string
  /** The task whose answer comes in with an animation. */
  revealTaskId: string
  /** Of a conversation that was chosen from the history. */
  historyMessagesStatus: 'idle' | 'loading' | 'ready' | 'failed'
  ready: boolean
  loading: boolean
  loadingMore: boolean
  hasMore: boolean
  sending: boolean
  stopping: boolean
  /** Nobody knows whether the last question arrived. */
  uncertain: boolean
  connection: 'idle' | 'connecting' | 'live' | 'polling' | 'paused'
  error: AgentFailure
  conversations: readonly AgentConversation[]
  historyLoading: boolean
  historyMore: boolean
  historyError: AgentFailure
  historyBusy: boolean
  /** Files that the assistant has made in the conversation. */
  artifactItems: AgentResource[]
  artifactsLoading: boolean
  artifactsError: AgentFailure
  /** Recordings that a question can refer to. */
  audioItems: readonly AgentResource[]
  audioLoading: boolean
  audioMore: boolean
  audioError: AgentFailure
  /** Of all chats of this phone. */
  readonly thinkingStrength: 'fast' | 'deep'
  /** The chosen model while the service offers it, else its own choice. */
  readonly modelCode: string
}

/** All but the two that follow the preferences. */
export type AgentSessionFields = Omit<AgentSessionState, 'thinkingStrength' | 'modelCode'>

export const freshSessionFields = (): AgentSessionFields => ({
  conversationId: '',
  title: '',
  draft: '',
  defaultModelCode: '',
  models: [],
  modelsLoading: false,
  modelsError: noFailure,
  webSearchAvailable: false,
  resources: [],
  messages: [],
  optimistic: null,
  task: null,
  interactions: freshInteractions(),
  answer: '',
  revealTaskId: '',
  historyMessagesStatus: 'idle',
  ready: true,
  loading: false,
  loadingMore: false,
  hasMore: false,
  sending: false,
  stopping: false,
  uncertain: false,
  connection: 'idle',
  error: noFailure,
  conversations: [],
  historyLoading: false,
  historyMore: true,
  historyError: noFailure,
  historyBusy: false,
  artifactItems: [],
  artifactsLoading: false,
  artifactsError: noFailure,
  audioItems: [],
  audioLoading: false,
  audioMore: true,
  audioError: noFailure,
})
