import { idInPath } from '../ids'
import { fetchSharedTranscriptPage, fetchTranscriptPage } from '../records/recordApi'
import { apiRequest, type ApiRequestOptions } from '../request'

/**
 * What the page of one record asks of the service. A record that somebody shared is named by the id in
 * the page's address, an own one by its public id.
 */

/** An own record under its usual path, a shared one under that of the shares. */
function recordPath(path: string, id: string, isShared: boolean) {
  return `api/${isShared ? 'share/' : ''}${path}/${idInPath(id)}`
}

const read = (url: string, data?: Record<string, unknown>) =>
  apiRequest({ url, method: 'GET', data })
const write = (method: ApiRequestOptions['method'], url: string, data?: unknown) =>
  apiRequest({ url, method, data })

export const fetchRecordDetail = (id: string, isShared: boolean) =>
  read(recordPath('audio-detail', id, isShared))

export const fetchRecordNotes = (id: string, isShared: boolean) =>
  read(recordPath('notes', id, isShared))

/** A shared card is found below its record. */
export const fetchCardContent = (id: string, cardId: string, isShared: boolean) =>
  isShared
    ? read(`${recordPath('cards', id, isShared)}/${idInPath(cardId)}`)
    : read(`api/cards/${idInPath(cardId)}`)

export const updateCardContent = (cardId: string, content: string) =>
  write('PUT', `api/cards/${idInPath(cardId)}`, { content })

export const updateRecordOverview = (id: string, overview: string) =>
  write('PUT', `api/audio-update/${idInPath(id)}`, { overview })

export const deleteUserCard = (cardId: string) => write('DELETE', `api/cards/${idInPath(cardId)}`)

/** Has the service draw the mind map ("35") or fill in a meeting template ("36"). */
export function generateRecordCard(id: string, kind: '35' | '36', templateId: number) {
  const path = `api/audio/${idInPath(id)}/cards/generate`
  return kind === '35'
    ? write('POST', `${path}/mind-map`)
    : write('POST', `${path}/meeting-template`, { template_id: templateId })
}

export const fetchSummaryTemplates = () =>
  read('api/summary-templates', { page: 1, page_size: 100 })

export const retryRecordTranscript = (id: string) =>
  write('POST', `api/retry-transcript/${idInPath(id)}`)

/** The record itself stays. */
export const deleteRecordAudioFile = (id: string) =>
  write('DELETE', `api/audio-file/${idInPath(id)}`)

export function fetchRecordTodos(id: string, isShared: boolean, page: number) {
  const place = { page, page_size: 100 }
  return isShared
    ? read(recordPath('todos', id, isShared), place)
    : read('api/todos', { audio_public_id: id, ...place })
}

/** Only what it names changes. */
export interface TodoFields {
  title?: string
  content?: string
  deadline?: string
}

/** Without an id, a new to-do of the record. */
export function saveRecordTodo(recordId: string, todoId: string, fields: TodoFields) {
  const data = { ...fields, ...(fields.deadline === '' && { deadline: null }) }
  return todoId
    ? write('PUT', `api/todos/${idInPath(todoId)}`, data)
    : write('POST', 'api/todos', { audio_public_id: recordId, status: 'in_progress', ...data })
}

export const setRecordTodoStatus = (todoId: string, isDone: boolean) =>
  write('PUT', `api/todos/${idInPath(todoId)}`, { status: isDone ? 'done' : 'in_progress' })

export const setRecordTodoIndexShow = (todoId: string, isShown: boolean) =>
  write('PUT', `api/todos/${idInPath(todoId)}/index-show`, { index_show: isShown ? 1 : 0 })

export const deleteRecordTodo = (todoId: string) => write('DELETE', `api/todos/${idInPath(todoId)}`)

/** Names a change of the suggestions, and what they were when the user decided. */
export interface SuggestionVersion {
  operation_id: string
  base_revision: string
}

export function writeTodoSuggestion(
  todoId: string,
  isAccepted: boolean,
  version?: SuggestionVersion,
) {
  const path = `api/todos/${idInPath(todoId)}`
  return isAccepted
    ? write('PUT', path, { type: 0, ...version })
    : write('PUT', `${path}/archive`, { is_archived: 1, ...version })
}

export function acceptTodoSuggestionBatch(
  recordId: string,
  todoIds: number[],
  version: SuggestionVersion,
) {
  return write('PATCH', `api/audio/${idInPath(recordId)}/modules/todos`, {
    ...version,
    action: 'accept_todos',
    payload: { todo_ids: todoIds },
  })
}

export function fetchDetailTranscriptPage(
  id: string,
  isShared: boolean,
  offset: number,
  limit: number,
  language: string,
) {
  const fetchPage = isShared ? fetchSharedTranscriptPage : fetchTranscriptPage
  return fetchPage(id, offset, limit, language)
}

export const fetchSpeakerNameMap = (id: string, isShared: boolean) =>
  read(
    isShared
      ? `api/share/speaker-name-map/${idInPath(id)}`
      : `api/audio/speaker-name-map/${idInPath(id)}`,
  )
