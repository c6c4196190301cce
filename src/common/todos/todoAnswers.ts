import {
  coerceString,
  isJsonObject,
  isWholeNumber,
  jsonField,
  jsonString,
  trimmedString,
  type JsonObject,
} from '../json'
import type { ListPage } from '../readPages'

export interface TodoEntry {
  id: string
  title: string
  description: string
  /** "2026-03-05 09:07:00" where the app wrote it; "" for none. */
  deadline: string
  done: boolean
}

/** The to-dos of one recording, or one that belongs to none. */
export interface TodoGroup {
  key: string
  /** "" for a to-do that belongs to no recording, as is the title. */
  audioId: string
  title: string
  /** "manual" without a recording. */
  source: string
  durationSeconds: number | null
  createdAt: string
  /** Never empty. */
  items: readonly TodoEntry[]
}

export interface TodoSummary {
  total: number
  done: number
  pending: number
}

/** Why to-dos can't be had or changed, for the user to read. */
export type TodoFailure = 'login' | 'forbidden' | 'offline' | 'unsupported' | 'failed'

export interface TodoGroupPage extends ListPage {
  groups: TodoGroup[]
}

/**
 * One page of to-dos by their recordings. A page is taken whole or not at all: with half of one, a
 * to-do would be missing and nobody would know.
 */
export function readTodoGroupPage(data: unknown, page: number): TodoGroupPage | TodoFailure {
  const pagination = readPagination(jsonField(data, 'pagination'))
  if (pagination?.page !== page || !pagination.page_size) return 'failed'
  const list = jsonField(data, 'list') ?? (pagination.total === 0 ? [] : null)
  if (!Array.isArray(list)) return 'failed'

  const groups: TodoGroup[] = []
  for (const row of list) {
    // A service that doesn't know recordings answers with bare to-dos.
    if (isJsonObject(row) && !Array.isArray(row.todos)) return 'unsupported'
    const group = readGroup(row)
    if (!group) return 'failed'
    groups.push(group)
  }
  return { groups, more: page < pagination.total_page, total: pagination.total }
}

export function readTodoSummary(data: unknown): TodoSummary | null {
  const counts = readWholeNumbers(data, 'total', 'done', 'pending', 'in_progress')
  if (!counts) return null
  const { total, done } = counts
  const pending = counts.pending + counts.in_progress
  return total === done + pending ? { total, done, pending } : null
}

/** Null for one without an id: it could neither be ticked off nor changed. */
export function parseTodoEntry(value: unknown): TodoEntry | null {
  const id = trimmedString(jsonField(value, 'public_id'))
  if (!id) return null
  const description = jsonString(value, 'content') ?? ''
  return {
    id,
    title: jsonString(value, 'title') || description,
    description,
    deadline: jsonString(value, 'deadline') ?? '',
    done: jsonField(value, 'status') === 'done',
  }
}

function readGroup(row: unknown): TodoGroup | null {
  if (!isJsonObject(row) || !Array.isArray(row.todos)) return null
  const items = row.todos.map(parseTodoEntry).filter((entry) => entry !== null)
  const [first] = items
  if (!first || items.length < row.todos.length) return null
  const audio = row.audio ?? null
  if (audio === null) return items.length === 1 ? standaloneGroup(first, row) : null
  const audioId = trimmedString(jsonField(audio, 'public_id'))
  if (!isJsonObject(audio) || !audioId) return null
  const { duration_seconds: duration } = audio
  return {
    key: `audio:${audioId}`,
    audioId,
    title: coerceString(audio.ai_title) || coerceString(audio.file_name),
    source: coerceString(audio.source),
    durationSeconds: isLength(duration) ? duration : null,
    createdAt: coerceString(audio.created_at) || coerceString(row.created_at),
    items,
  }
}

function standaloneGroup(todo: TodoEntry, row: JsonObject): TodoGroup {
  return {
    key: `todo:${todo.id}`,
    audioId: '',
    title: '',
    source: 'manual',
    durationSeconds: null,
    createdAt: coerceString(row.created_at),
    items: [todo],
  }
}

function readPagination(value: unknown) {
  return readWholeNumbers(value, 'total', 'total_page', 'page', 'page_size')
}

/** Null unless all of them are there: a wrong count is worse than none. */
function readWholeNumbers<Name extends string>(value: unknown, ...names: Name[]) {
  const numbers = names.map((name) => [name, jsonField(value, name)])
  const areSound = numbers.every(([, number]) => isWholeNumber(number))
  return areSound ? (Object.fromEntries(numbers) as Record<Name, number>) : null
}

function isLength(value: unknown): value is number {
  return typeof value === 'number' && Number.isFinite(value) && value >= 0
}
