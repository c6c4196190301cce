import { dateText } from '../dates.ts'
import type { Visit } from '../hosts.ts'
import { texts, type JsonObject } from '../json.ts'
import { Refusal, refusals } from '../refusals.ts'
import { table, type World } from '../world.ts'
import { accounts } from './accounts.ts'
import { pictureAddress } from './objectAddresses.ts'
import { findRecord, newNumber, numberOf, onRecordEnd, type AudioRecord } from './records.ts'
import { nameOf } from './teamAnswers.ts'
import { membershipOf } from './teams.ts'
import type { Asker } from './tokens.ts'

/** A comment on a moment of a recording, or an answer to one. */
export interface Mark {
  id: string
  record: string
  account: string
  /** The id of the comment that it answers, or "". */
  parent: string
  /** In milliseconds from the start of the recording; null for a comment on the whole. */
  time: number | null
  content: string
  createdAt: number
}

export const marks = table<Mark>('marks')

const longestComment = 5000

/**
 * The comments on a recording, the newest first; each has its answers below it, the oldest first.
 * Those with whom it was shared learn who wrote them, but not which accounts these are.
 */
export function markThreads(visit: Visit, record: AudioRecord, isShared = false) {
  const all = marks(visit.world)
    .all()
    .filter((mark) => mark.record === record.id)
    .toSorted((one, other) => one.createdAt - other.createdAt)
  const replies = new Map<string, Mark[]>()
  for (const mark of all) {
    const known = replies.get(mark.parent)
    if (known) known.push(mark)
    else replies.set(mark.parent, [mark])
  }
  const item = (mark: Mark) => {
    const shown = markItem(visit, record, mark)
    return isShared ? { ...shown, user_id: '' } : shown
  }
  return all
    .filter(({ parent }) => !parent)
    .toReversed()
    .map((mark) => ({
      ...item(mark),
      replies: (replies.get(mark.id) ?? []).map(item),
    }))
}

export function markItem(visit: Visit, record: AudioRecord, mark: Mark) {
  const { world } = visit
  const author = accounts(world).get(mark.account)
  const member = membershipOf(world, record.space, mark.account)?.member
  return {
    id: numberOf(mark),
    public_id: mark.id,
    parent_public_id: mark.parent || null,
    mark_time: mark.time,
    user_id: mark.account,
    display_name: (member ? nameOf(world, member) : author?.nickname) ?? '',
    nickname: author?.nickname ?? '',
    avatar: pictureAddress(visit, member?.avatar || author?.avatar || ''),
    content: mark.content,
    created_at: dateText(mark.createdAt),
  }
}

export function removeMark(world: World, { id }: Mark) {
  marks(world).removeWhere((mark) => mark.id === id || mark.parent === id)
}

export function addMark(world: World, asker: Asker, body: JsonObject): Mark | Refusal {
  const { audio_public_id: id, parent_public_id: parent } = texts(
    body,
    'audio_public_id',
    'parent_public_id',
  )
  const record = findRecord(world, asker.space, id)
  if (!record) return refusals.notFound
  const content = readComment(body)
  const time = body.mark_time ?? null
  const isTime = time === null || (typeof time === 'number' && time >= 0)
  if (!content || !isTime) return refusals.invalid
  const answered = marks(world).get(parent)
  // Answers to answers would show nowhere.
  if (parent && (answered?.record !== record.id || answered.parent)) return refusals.notFound
  const mark = {
    id: `mrk_${newNumber()}`,
    record: record.id,
    account: asker.account.id,
    parent,
    time,
    content,
    createdAt: Date.now(),
  }
  marks(world).put(mark)
  return mark
}

export function changeMark(world: World, asker: Asker, id: string, body: JsonObject) {
  const mark = ownMark(world, asker, id)
  if (mark instanceof Refusal) return mark
  const content = readComment(body)
  if (!content) return refusals.invalid
  marks(world).put({ ...mark, content })
  return undefined
}

/** People change only what they wrote themselves. */
export function ownMark(world: World, { account, space }: Asker, id: string): Mark | Refusal {
  const mark = marks(world).get(id)
  if (!mark || !findRecord(world, space, mark.record)) return refusals.notFound
  return mark.account === account.id ? mark : refusals.notAllowed
}

function readComment(body: JsonObject) {
  const content = texts(body, 'content').content.trim()
  return content.length <= longestComment ? content : ''
}

onRecordEnd((world, ended) => marks(world).removeWhere(({ record }) => ended.has(record)))
