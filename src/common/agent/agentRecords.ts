import type { WebSource } from './citationAnchors'

// What the assistant's service tells, as the app holds it. The files beside this one read it.

/** "uncertain": nobody knows whether the service has taken it. "" is no failure. */
export interface AgentFailure {
  kind: '' | 'login' | 'offline' | 'forbidden' | 'failed' | 'uncertain'
  /** In the words of the service, or "". */
  message: string
}

export const noFailure: AgentFailure = { kind: '', message: '' }

export type AgentResourceKind = 'audio' | 'image' | 'document' | 'artifact' | 'card' | 'note'

/** A recording, picture or file that a message, a task or the composer refers to. */
export interface AgentResource {
  /** Begins with "aud_" for recordings. */
  id: string
  kind: AgentResourceKind
  title: string
  /** The question is about it above all. */
  primary?: boolean
  /** Of recordings. */
  createdAt?: string
  durationSeconds?: number
  mimeType?: string
  artifactType?: string
  contentType?: string
  /** "mongo" has no file to download. */
  storageType?: string
  /** In bytes. */
  fileSize?: number
  fileVersion?: number
  /** Such as "pdf"; "" when nobody can tell. */
  fileType?: string
  /** Path of the icon of its type. */
  fileIcon?: string
  /** Of the service, or a local path. */
  previewUrl?: string
  /** In ms since the epoch. */
  previewExpiresAt?: number
  previewLoading?: boolean
  previewError?: AgentFailure
  localFilePath?: string
}

export type AgentStepStatus =
  'pending' | 'running' | 'waiting_user' | 'success' | 'failed' | 'skipped'

export type AgentTaskStatus =
  'pending' | 'running' | 'waiting_user' | 'success' | 'failed' | 'cancelled'

export interface AgentToolCallSummary {
  text: string
  hits?: number
  stdoutBytes?: number
  outputCount?: number
  samples?: readonly { id: string; title: string }[]
}

export interface AgentToolCall {
  id: string
  /** Such as "api_search". */
  name: string
  purpose: string
  status: AgentStepStatus
  argumentsText: string
  resultText: string
  hasResult: boolean
  error: string
  summary: AgentToolCallSummary
}

export interface AgentStepBody {
  kind: 'pending' | 'commentary' | 'final'
  text: string
}

/** One step on the way to an answer. */
export interface AgentStep {
  id: string
  index: number
  status: AgentStepStatus
  title: string
  error: string
  kind: 'tool' | 'skill' | 'observation'
  body?: AgentStepBody
  startedAt: string
  finishedAt: string
  capability: string
  costMs?: number
  calls: readonly AgentToolCall[]
  detailLoaded?: boolean
  detailLoading?: boolean
  detailError?: boolean
}

export interface AgentPlanItem {
  index: number
  title: string
  status: 'completed' | 'in_progress' | 'pending'
}

/** A numbered source of an answer. */
export interface AgentCitation extends WebSource {
  /** "c" and digits. */
  id: string
  taskId: string
  source: 'web' | 'audio'
  /** "transcript", "mindmap", "todos", another one or "". */
  module: string
  number: number
  /** On its badge. */
  label: string
  title: string
  quote: string
  resourceRef: string
  audioPublicId: string
  timeMs?: number
  sentenceId?: number
  channelId?: number
  verified: boolean
}

/** What the assistant does for one question. */
export interface AgentTask {
  id: string
  conversationId: string
  status: AgentTaskStatus
  /** Its questions to the user can be answered after it has ended. */
  persistentInteractions?: boolean
  error: string
  errorCode?: string
  createdAt: string
  /** By the clock of this phone, when its question was sent from this page. */
  sentAt?: number
  finishedAt?: string
  totalTokens?: number
  /** The recording that the service chose by itself. */
  autoAudioRef?: string
  artifacts?: readonly AgentResource[]
  citations?: readonly AgentCitation[]
  plan?: readonly AgentPlanItem[]
  steps?: readonly AgentStep[]
}

export interface AgentMessage {
  id: string
  /** "" when it belongs to none. */
  taskId: string
  role: 'user' | 'assistant'
  /** Markdown. */
  content: string
  createdAt: string
  messageType: string
  feedback: 1 | -1 | 0
  resources: AgentResource[]
  /** That the user might ask next. */
  questions: string[]
  /** Of a question: how its answer comes about. */
  process?: AgentTask
  processError?: boolean
  /** Of an answer. */
  citations?: readonly AgentCitation[]
  feedbackPending?: boolean
}

export interface AgentConversation {
  id: string
  title: string
  updatedAt: string
}

export interface AgentModel {
  code: string
  name: string
}

export const isAgentTaskTerminal = ({ status }: Pick<AgentTask, 'status'>): boolean =>
  status === 'success' || status === 'failed' || status === 'cancelled'
