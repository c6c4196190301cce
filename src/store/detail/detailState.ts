import { shallowReactive } from 'vue'
import type {
  DetailCard,
  RecordDetail,
  SpeakerNames,
  SummaryTemplateOption,
} from '@/common/detail/recordDetail'
import type { RecordTodo, TodoSuggestion } from '@/common/detail/recordTodos'
import type { ApiResponse } from '@/common/request'
import type { SpaceWrite } from '@/common/team/spaceWork'
import type { TeamOperation } from '@/common/team/teamAccessTexts'
import type { FailureKind } from './answers'
import type { DetailHost } from './detailHost'

export type DetailStatus = 'idle' | 'loading' | 'ready' | FailureKind

/** What the page shows of one record, but for its transcript and comments. Lists are replaced whole. */
export interface DetailState {
  status: DetailStatus
  detail: RecordDetail | null
  speakerNames: SpeakerNames
  refreshing: boolean
  /** Why the last load failed. */
  error: string
  todos: readonly RecordTodo[]
  /** To-dos as the user has ticked them, until the service has answered: they show at once. */
  todoTicks: Map<string, Pick<RecordTodo, 'done'>>
  todoSuggestions: readonly TodoSuggestion[]
  /** Nobody knows whether the last answer to a suggestion arrived. */
  todoSuggestionRetry: boolean
  todosLoading: boolean
  todosError: string
  todosHasMore: boolean
  /** Key of the card whose content is loading, or "". */
  cardLoading: string
  /** Why the content of the selected card is missing. */
  cardError: string
  /** Names the writes that run, such as "card:summary" or "todo:12". */
  busy: readonly string[]
  selectedKey: string
  templates: readonly SummaryTemplateOption[]
  templatesLoading: boolean
  templatesError: string
}

export const freshDetailState = (): DetailState => ({
  status: 'idle',
  detail: null,
  speakerNames: {},
  refreshing: false,
  error: '',
  todos: [],
  todoTicks: shallowReactive(new Map()),
  todoSuggestions: [],
  todoSuggestionRetry: false,
  todosLoading: false,
  todosError: '',
  todosHasMore: false,
  cardLoading: '',
  cardError: '',
  busy: [],
  selectedKey: 'summary',
  templates: [],
  templatesLoading: false,
  templatesError: '',
})

/** A to-do as the calendar needs to know it changed; null for what isn't there before or after. */
export type SyncTodoReminder = (
  before: RecordTodo | null,
  after: RecordTodo | null,
  isWanted?: boolean,
) => void

export interface DetailStoreHost extends DetailHost {
  suggestionChangedText?: () => string
  syncTodoReminder?: SyncTodoReminder
  /**
   * Somebody else has changed the text that the user is about to save: shows it, and asks whether
   * the user's own takes its place.
   */
  confirmOverwrite?: (theirs: string) => Promise<boolean>
}

/** What the files of one store share. */
export interface DetailCore {
  state: DetailState
  host: DetailStoreHost
  /** As the page's address names it. */
  record: { id: string; isShared: boolean }
  /** Take it before waiting: it tells whether the same user still looks at the same record. */
  visit: () => () => boolean
  /** Whether the service has taken it; if not, the user knows why. `key` shows that it runs. */
  write: (
    key: string,
    operation: TeamOperation,
    send: () => Promise<ApiResponse | null>,
    write: SpaceWrite,
  ) => Promise<ApiResponse | null>
  /** Looks again soon, while the service is at work. */
  follow: () => void
}

export function changeCard(state: DetailState, key: string, change: Partial<DetailCard>) {
  const { detail } = state
  if (!detail) return
  const cards = detail.cards.map((card) => (card.key === key ? { ...card, ...change } : card))
  const isSummary = key === 'summary' && change.content !== undefined
  state.detail = { ...detail, cards, ...(isSummary && { summary: change.content }) }
}
