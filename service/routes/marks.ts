/*
 * Lists, adds, changes and deletes the marks on recordings. The routes only join the request to
 * the data functions, which either do the work or give a Refusal that is passed on as the answer.
 */
import { api } from '../api.ts'
import { addMark, changeMark, markItem, markThreads, ownMark, removeMark } from '../data/marks.ts'
import { findRecord, records } from '../data/records.ts'
import { rowsOf } from '../paging.ts'
import { Refusal, refusals } from '../refusals.ts'

api.get('/api/marks', (request) => {
  const { world, asker, query } = request
  const record = findRecord(world, asker.space, query.audio_public_id ?? '')
  return record ? rowsOf('marks', markThreads(request, record), query) : refusals.notFound
})

api.post('/api/marks', (request) => {
  const mark = addMark(request.world, request.asker, request.body)
  // The answer describes the mark together with its recording, so that is looked up first. A
  // refusal has none and goes out as it is.
  const record = mark instanceof Refusal ? undefined : records(request.world).get(mark.record)
  return mark instanceof Refusal || !record ? mark : markItem(request, record, mark)
})

api.put('/api/marks/:id', ({ world, asker, params, body }) =>
  changeMark(world, asker, params.id, body),
)

api.delete('/api/marks/:id', ({ world, asker, params }) => {
  const mark = ownMark(world, asker, params.id)
  if (mark instanceof Refusal) return mark
  removeMark(world, mark)
  return undefined
})
