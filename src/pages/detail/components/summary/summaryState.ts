import type { RecordTodo } from '@/common/detail/recordTodos'
import type { DetailState } from '@/store/detail/detailState'

/** What the summary tab reads of an open record. */
export type SummaryState = Readonly<Omit<DetailState, 'refreshing' | 'error'>>

/** A to-do as the user wrote it. */
interface TodoEdit {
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
  saveTodo: [id: string, edit: TodoEdit, begun: RecordTodo | undefined, saved: () => void]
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
