import type { AgentEvent } from '@/common/agent/agentAnalytics'
import type { InteractionDraft } from '@/common/agent/agentInteractions'
import type { AgentCitation, AgentResource } from '@/common/agent/agentRecords'
import type { CitationAnchor } from '@/common/agent/citationAnchors'
import type { AgentSessionState } from './agentSessionState'

/** What a conversation is about. The caller may change a title later. */
export type AgentContext =
  | { kind: 'global' }
  | { kind: 'audio'; audioPublicId: string; title: string }
  | { kind: 'recording'; recordingSessionId: string }

/** How a question came about. */
export type SendType = 'normal' | 'voice' | 'suggestion' | 'regenerate'

/** A source as it is now. */
export interface CitationPreview {
  /** "stale": it has changed since the answer. */
  status: 'ready' | 'stale' | 'unavailable'
  title: string
  quote: string
  audioPublicId: string
  transcriptAnchor?: CitationAnchor
  todoId?: string
  todo?: { title: string; description: string }
}

/**
 * The assistant in one place: the home page, a record or a running recording. Screens show `state` and
 * write only its `draft`; `createAgentSession` makes one.
 */
export interface AgentSession {
  readonly state: AgentSessionState
  track: (event: AgentEvent, properties?: Record<string, unknown>) => void
  /** A question is on its way or being answered. */
  busy: () => boolean
  /** To be called when somebody else may be signed in, or the space is another one. */
  syncOwner: () => void
  reset: (keepLists?: boolean) => void
  pause: () => void
  resume: () => Promise<void>
  /** Catches up with the service. */
  recover: () => Promise<void>

  send: (text?: string, sendType?: SendType) => Promise<void>
  regenerate: (messageId: string) => Promise<void>
  stop: () => Promise<boolean>

  newConversation: () => void
  selectConversation: (conversationId: string) => Promise<void>
  loadMessages: (more?: boolean) => Promise<boolean>
  loadHistory: (more?: boolean) => Promise<void>
  loadModels: () => Promise<void>
  selectMode: (mode: 'fast' | 'deep') => void
  selectModel: (code: string) => void
  readonly webSearchEnabled: boolean
  setWebSearchEnabled: (value: boolean) => void
  /** What it is called by now, perhaps on another phone. Nothing when that can't be told. */
  lookAtTitle: (
    conversationId: string,
    isAwaited: () => boolean,
  ) => Promise<{ text: string } | undefined>
  /** Renames; without a title, deletes. */
  manageConversation: (conversationId: string, title?: string) => Promise<boolean>

  loadAudio: (more?: boolean, search?: string) => Promise<void>
  toggleResource: (resource: AgentResource) => void
  attachResource: (resource: AgentResource) => void
  setAudioResources: (resources: readonly AgentResource[]) => void
  previewResource: (resource: AgentResource, messageId: string) => Promise<AgentResource>
  previewImages: (
    messageId: string,
    resourceId: string,
  ) => Promise<{ urls: string[]; current: number }>
  /** Resolves with the path of the file on the phone. */
  downloadResource: (file: MessageResource) => Promise<string>
  /** Undefined when the chart can't be shown in the answer. */
  prepareInlineChart: (chart: MessageResource, maxBytes: number) => Promise<string | undefined>
  rateAnswer: (rating: { messageId: string; value: 1 | -1 }) => Promise<boolean>
  loadStepDetail: (step: { taskId: string; stepId: string }) => Promise<void>
  loadArtifacts: () => Promise<void>
  loadProcess: (taskId: string) => Promise<void>

  /** Rejects when the source can't be read. */
  resolveCitation: (cited: {
    messageId: string
    citation: AgentCitation
  }) => Promise<CitationPreview>
  messageCitations: (messageId: string) => readonly AgentCitation[]
  loadInteractions: (taskId: string) => Promise<boolean>
  replyInteraction: (taskId: string, interactionId: string, action: string) => Promise<void>
  updateInteractionDraft: (change: {
    taskId: string
    interactionId: string
    patch: Partial<InteractionDraft>
  }) => void
}

export interface MessageResource {
  /** "" for the files of the whole conversation. */
  messageId: string
  resource: AgentResource
}
