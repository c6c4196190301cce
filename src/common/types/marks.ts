import {
  coerceObject,
  coerceString,
  countOrNull,
  finiteNumberOr,
  jsonField,
  listOf,
  recordOf,
  type ReadBy,
  type Reader,
} from '../json'
import { idText, readId } from './ids'

/** A comment on a record, or an answer to one. */
export interface MarkRecord extends ReadBy<typeof readFields> {
  public_id: string
  /** The comment that this one answers; older answers have only the `parent_id`. */
  parent_public_id?: string
  replies: MarkRecord[]
}

const readFields = recordOf({
  /** The number by which older answers name it as a parent. */
  id: finiteNumberOr,
  audio_id: finiteNumberOr,
  /** Who wrote it, and may change it. */
  user_id: idText,
  display_name: coerceString,
  nickname: coerceString,
  avatar: coerceString,
  /** In ms from the start of the recording; null for a comment on the whole. */
  mark_time: countOrNull,
  content: coerceString,
  /** Date and time with a blank between them. */
  created_at: coerceString,
  updated_at: coerceString,
  parent_id: idText,
})

export interface MarkPage {
  marks: MarkRecord[]
  /** What the page held, with the comments that the list leaves out: a full page may not be the last. */
  rowCount: number
  /** Comments of all pages, without the replies; null when the service doesn't say. */
  total: number | null
}

export const marksPerPage = 50
const maxReplyDepth = 20

/** Null for an answer that has no list although there are comments. */
export function readMarkPage(value: unknown): MarkPage | null {
  const { marks, page, limit } = coerceObject(value)
  const total = countOrNull(jsonField(value, 'total'))
  const isLeftOut = marks === undefined && isCount(page) && isCount(limit)
  const isEmpty = total === 0 && (marks === null || isLeftOut)
  if (!Array.isArray(marks) && !isEmpty) return null
  return { marks: readMarks(0)(marks), rowCount: Array.isArray(marks) ? marks.length : 0, total }
}

export function hasMoreMarks({ rowCount, total }: MarkPage, pagesLoaded: number): boolean {
  if (total === null) return rowCount >= marksPerPage
  return rowCount > 0 && marksPerPage * pagesLoaded < total
}

function isCount(value: unknown) {
  return Number.isInteger(value) && Number(value) > 0
}

/** A comment without an id is left out: nobody could answer or change it. */
function readMarks(depth: number): Reader<MarkRecord[]> {
  return listOf((value) => {
    const public_id = readId(value)
    if (!public_id) return null
    const { parent_public_id, replies } = coerceObject(value)
    return {
      ...readFields(value),
      public_id,
      parent_public_id: parent_public_id === undefined ? undefined : idText(parent_public_id),
      replies: depth < maxReplyDepth ? readMarks(depth + 1)(replies) : [],
    }
  })
}
