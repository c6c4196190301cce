import type {
  DetailCard,
  RecordDetail,
  SpeakerNames,
  SummaryTemplateOption,
} from '@/common/detail/recordDetail'
import type { RecordTodo, TodoSuggestion } from '@/common/detail/recordTodos'

/** What the summary tab reads of an open record. */
export interface SummaryState {
  readonly status: string
  readonly detail: RecordDetail | null
  readonly speakerNames: SpeakerNames
  readonly todos: readonly RecordTodo[]
  readonly todoSuggestions: readonly TodoSuggestion[]
  /** Nobody knows whether the last answer to a suggestion arrived. */
  readonly todoSuggestionRetry: boolean
  readonly todosLoading: boolean
  readonly todosError: string
  readonly todosHasMore: boolean
  /** Key of the card that is loading, or "". */
  readonly cardLoading: string
  readonly cardError: string
  /** Names what is being saved, or "". */
  readonly busy: string
  readonly selectedKey: string
  readonly templates: readonly SummaryTemplateOption[]
  readonly templatesLoading: boolean
}

/** A to-do as the user wrote it. */
export interface TodoEdit {
  title: string
  content: string
  deadline: string
  enableReminder: boolean
}

/** What the page runs for the summary tab. */
export interface SummaryEvents {
  selectCard: [key: string, force?: boolean]
  reload: []
  reloadTodos: [more: boolean]
  retryTask: []
  /** `known` is what the editor began with. */
  saveCard: [key: string, text: string, known: string]
  editCard: [key: string]
  /** Without an id, a new one. `begun` is what the editor began with. */
  saveTodo: [id: string, edit: TodoEdit, begun?: RecordTodo]
  toggleTodo: [id: string]
  deleteTodo: [id: string]
  pinTodo: [id: string]
  calendarTodo: [id: string, hasReminder: boolean]
  resolveTodoSuggestions: [ids: string[], accept: boolean]
  retryTodoSuggestion: []
  deleteCard: [key: string]
  export: [kind: string]
  exportMindmap: [format: 'png' | 'xmind']
  fullscreenChange: [on: boolean]
  generate: [key: string, templateId?: number]
  loadTemplates: []
}

export function emptyCard(kind: string): DetailCard {
  return { key: kind, id: '', kind, title: '', content: '', status: '' }
}
