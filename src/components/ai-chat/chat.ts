import { inject, provide, type InjectionKey } from 'vue'
import type { AgentInteraction } from '@/common/agent/agentInteractions'
import type { AgentCitation, AgentMessage } from '@/common/agent/agentRecords'
import type { AgentTexts } from '@/common/agent/agentTexts'
import type { InteractionCopy } from '@/common/agent/interactionTexts'
import type { WorkspaceTheme } from '@/common/workspaceTheme'
import type { AgentSession, MessageResource } from '@/store/agent/agentSession'
import type { SuggestedQuestion } from '@/store/agent/suggestedQuestions'
import type { AgentInput } from '@/store/agent/useAgentInput'

/** Where a chat stands, as all of its parts see it. */
export interface ChatView {
  readonly session: AgentSession
  /** It is in front: only then may it act. */
  readonly active: boolean
  readonly loggedIn: boolean
  readonly copy: AgentTexts
  readonly interactionCopy: InteractionCopy
  readonly theme: WorkspaceTheme
  /** Of the record that it is about; "" elsewhere. */
  readonly currentAudioId: string
  /** It belongs to the recording that runs. */
  readonly recordingMode: boolean
  /** In px, of a bar of the page that lies over its lower end. */
  readonly dockInset: number
  /** Why nothing can be asked; "" while something can. */
  readonly sendBlockedText: string
}

/** A citation that was tapped, with those beside it. */
export interface CitationSelection {
  messageId: string
  citation: AgentCitation
  citationIds: readonly string[]
}

/** A step of the assistant's work. */
export interface StepTarget {
  taskId: string
  stepId: string
}

/** Something that the assistant asks or proposes. */
export interface InteractionTarget {
  taskId: string
  interactionId: string
}

/** What the parts of a chat can have done. */
interface ChatActions {
  login: () => void
  send: () => void
  askSuggestion: (question: SuggestedQuestion) => void
  regenerate: (messageId: string) => void
  /** Catches up with the service after a failure. */
  refresh: () => void
  copyAnswer: (answer: AgentMessage) => void
  rateAnswer: (rating: { messageId: string; value: 1 | -1 }) => void
  openCitation: (selection: CitationSelection) => void
  showWebSources: (messageId: string) => void
  openLink: (url: string) => void
  openResource: (file: MessageResource) => void
  /** Resolves with the HTML of a chart that can be shown in the answer. */
  loadInlineChart: (file: MessageResource) => Promise<string | undefined>
  openStep: (step: StepTarget) => void
  /** To answer, to review or to look at. */
  openInteraction: (interaction: AgentInteraction) => void
}

/** What most of the user's actions have to pass. */
export interface ChatGate {
  /** Its page is still open, though maybe below another one. */
  isMounted: () => boolean
  /** The chat is there and in front. */
  isUp: () => boolean
  /** Whether the user is signed in; if not, the page asks them to. */
  requireLogin: () => boolean
  /** Whether something can be asked; if not, the user hears why. */
  checkSendAllowed: () => boolean
  /** Another one for another user or space. */
  owner: () => string
  /** Another one also for another conversation. */
  moment: () => string
  /** Take it before waiting: whether the user still looks at the same conversation. */
  watchChat: () => () => boolean
}

export interface Chat extends ChatActions {
  readonly view: ChatView
  readonly gate: ChatGate
  readonly input: AgentInput
}

const chatKey: InjectionKey<Chat> = Symbol('chat')

export const provideChat = (chat: Chat): void => provide(chatKey, chat)

/** The chat that a component is part of. */
export function useChat(): Chat {
  const chat = inject(chatKey)
  if (!chat) throw new Error('not in a chat')
  return chat
}
