import { coerceObject, coerceString, finiteNumberOr, isJsonObject, type JsonObject } from '../json'
import { formatDate, formatMsClock } from '../time'
import { idText } from '../types/ids'

/** One comment as it is shown. */
export interface MarkItem {
  id: string
  authorId: string
  name: string
  avatar: string
  /** "5/1 09:05" */
  date: string
  content: string
  /** In ms from the start of the recording; null for a comment on all of it. */
  time: number | null
  /** "62:05" */
  timeLabel: string
  /** The user wrote it. */
  canManage: boolean
  /** Answers have none of their own. */
  replies: MarkItem[]
}

/** Team members by their user ids. */
export type MemberNames = ReadonlyMap<string, string>

export interface MarkPage {
  rows: unknown[]
  /** Null when the service doesn't say. */
  total: number | null
}

/** Null for an answer without a list although there are comments. */
export function parseMarkPage(value: unknown): MarkPage | null {
  const { marks, total, page, limit } = coerceObject(value)
  if (Array.isArray(marks)) return { rows: marks, total: countOf(total) }
  const isEmptyPage = marks === null || (marks === undefined && isWhole(page) && isWhole(limit))
  return total === 0 && isEmptyPage ? { rows: [], total: 0 } : null
}

function countOf(value: unknown): number | null {
  const count = finiteNumberOr(value, -1)
  return count >= 0 ? count : null
}

function isWhole(value: unknown) {
  return Number.isSafeInteger(value) && Number(value) > 0
}

interface MetRow {
  row: JsonObject
  /** "" for a comment of its own, null for one that belongs nowhere. */
  parent: string | null
  /** Older answers name the parent by its number. */
  isParentNumber: boolean
}

const deepest = 20

/** The comments in the service's order, each with its answers. */
export function buildMarkThreads(
  rows: readonly unknown[],
  userId: string,
  names?: MemberNames,
): MarkItem[] {
  const met = new Map<string, MetRow>()
  const idsByNumber = new Map<string, string>()

  function meet(row: unknown, nestedIn: string, depth: number) {
    if (!isJsonObject(row)) return
    const id = markIdOf(row)
    if (id) {
      met.set(id, { row, ...resolveMarkParent(row, nestedIn) })
      const number = idText(row.id)
      if (number) idsByNumber.set(number, id)
    }
    if (!Array.isArray(row.replies) || depth === deepest) return
    for (const reply of row.replies) meet(reply, id, depth + 1)
  }
  for (const row of rows) meet(row, '', 0)

  const items = new Map(
    [...met].map(([id, { row }]) => [id, markItemOf(id, row, userId, names)] as const),
  )
  const threads: MarkItem[] = []
  for (const [id, item] of items) {
    const { parent = null, isParentNumber } = met.get(id) ?? {}
    if (parent === null) continue
    if (!parent) {
      threads.push(item)
      continue
    }
    const parentId = (isParentNumber && idsByNumber.get(parent)) || parent
    if (parentId !== id && met.get(parentId)?.parent === '') items.get(parentId)?.replies.push(item)
  }
  return threads
}

function markIdOf(row: JsonObject): string {
  return idText('public_id' in row ? row.public_id : row.id)
}

function resolveMarkParent(row: JsonObject, nestedIn: string): Omit<MetRow, 'row'> {
  const legacy = idText(row.parent_id)
  if (!('parent_public_id' in row)) {
    return nestedIn
      ? { parent: nestedIn, isParentNumber: false }
      : { parent: legacy, isParentNumber: true }
  }
  const parent = idText(row.parent_public_id)
  return { parent: parent || (nestedIn || legacy ? null : ''), isParentNumber: false }
}

function markItemOf(id: string, row: JsonObject, userId: string, names?: MemberNames): MarkItem {
  const authorId = idText(row.user_id)
  const time = finiteNumberOr(row.mark_time, -1)
  const known = [row.display_name, names?.get(authorId), row.nickname]
  return {
    id,
    authorId,
    name: known.map((name) => coerceString(name).trim()).find(Boolean) ?? '',
    avatar: coerceString(row.avatar),
    date: formatMarkDate(row.created_at),
    content: coerceString(row.content),
    time: time < 0 ? null : time,
    timeLabel: time < 0 ? '' : formatMsClock(time),
    canManage: authorId !== '' && authorId === userId,
    replies: [],
  }
}

/** "5/1 09:05" in local time; "" for what is no date. */
function formatMarkDate(value: unknown): string {
  const date = new Date(coerceString(value).replace(' ', 'T'))
  if (Number.isNaN(date.getTime())) return ''
  return `${date.getMonth() + 1}/${date.getDate()} ${formatDate(date.getTime(), 'HH:mm')}`
}

export interface MemberPage {
  names: MemberNames
  hasMore: boolean
}

/** Null for an answer without a list. */
export function parseTeamMemberNames(value: unknown, page: number): MemberPage | null {
  const { list, pagination } = coerceObject(value)
  if (!Array.isArray(list)) return null
  const names = list.map(coerceObject).flatMap((row) => {
    const id = idText(row.user_id)
    const name = coerceString(row.display_name).trim()
    return id && name ? [[id, name] as const] : []
  })
  const pages = finiteNumberOr(coerceObject(pagination).total_page, -1)
  return { names: new Map(names), hasMore: pages < 0 ? list.length >= 50 : pages > page }
}
