import { api } from '../api.ts'
import { markItem, markThreads, removeMark } from '../data/marks.ts'
import { findRecord, marks, newNumber, type Mark } from '../data/records.ts'
import type { Asker } from '../data/tokens.ts'
import { texts, type JsonObject } from '../json.ts'
import { rowsOf } from '../paging.ts'
import { Refusal, refusals } from '../refusals.ts'
import type { World } from '../world.ts'

const longestComment = 5000

api.get('/api/marks', (request) => {
  const { world, asker, query } = request
  const record = findRecord(world, asker.space, query.audio_public_id ?? '')
  return record ? rowsOf('marks', markThreads(request, record), query) : refusals.notFound
})

api.post('/api/marks', (request) => {
  const { world, asker, body } = request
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
  return markItem(request, record, mark)
})

api.put('/api/marks/:id', ({ world, asker, params, body }) => {
  const mark = ownMark(world, asker, params.id)
  if (mark instanceof Refusal) return mark
  const content = readComment(body)
  if (!content) return refusals.invalid
  marks(world).put({ ...mark, content })
  return undefined
})

api.delete('/api/marks/:id', ({ world, asker, params }) => {
  const mark = ownMark(world, asker, params.id)
  if (mark instanceof Refusal) return mark
  removeMark(world, mark)
  return undefined
})

/** People change only what they wrote themselves. */
function ownMark(world: World, { account, space }: Asker, id: string): Mark | Refusal {
  const mark = marks(world).get(id)
  if (!mark || !findRecord(world, space, mark.record)) return refusals.notFound
  return mark.account === account.id ? mark : refusals.notAllowed
}

function readComment(body: JsonObject) {
  const content = texts(body, 'content').content.trim()
  return content.length <= longestComment ? content : ''
}
