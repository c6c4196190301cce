/*
 * Answers the phone's requests about the transcript of a recording and its translations:
 * correcting sentences, listing and ordering translations, listening again and retrying after a
 * failure. The handlers look for the record in the asker's space first and answer notFound without
 * it. Those that start work then check progressOf, so that work begins from a fitting state, and
 * restart a record by storing a copy with a new startedAt.
 */
import { api } from '../api.ts'
import { progressOf } from '../data/progress.ts'
import { findRecord, records } from '../data/records.ts'
import { putTodosOf, todos } from '../data/todos.ts'
import { correctSentences } from '../data/transcriptEdits.ts'
import { recordReader } from '../data/transcripts.ts'
import { orderTranslation, removeTranslations, translationsOf } from '../data/translations.ts'
import { troubleIn } from '../data/troubles.ts'
import { texts } from '../json.ts'
import { refusals } from '../refusals.ts'

// The await yields a function, and calling it gives the record together with its sentences, or
// nothing if there is no such record.
api.put('/api/audio/:id/transcript/sentences', async ({ world, asker, params, body }) => {
  const seen = (await recordReader(world, asker.space, params.id))()
  return seen ? correctSentences(world, seen.record, seen.sentences, body) : refusals.notFound
})

api.get('/api/audio/:id/translations', ({ world, asker, params }) => {
  const record = findRecord(world, asker.space, params.id)
  return record ? { list: translationsOf(world, record) } : refusals.notFound
})

api.post('/api/translate/submit/:id', ({ world, asker, params, body }) => {
  const record = findRecord(world, asker.space, params.id)
  if (!record) return refusals.notFound
  const isReady = progressOf(record).transcript === 'success'
  const { language } = texts(body, 'language')
  // While the transcript isn't ready, orderTranslation isn't even called. If it returns something
  // falsy, the phone gets the same refusal.
  return isReady && orderTranslation(world, record, language) ? undefined : refusals.invalid
})

/**
 * Listens once more, to tell the speakers apart. What people corrected stays; the translations are
 * those of the old transcript. If it fails, the old transcript stays, too.
 */
api.post('/api/retranscript/:id', ({ world, asker, params }) => {
  const record = findRecord(world, asker.space, params.id)
  if (!record) return refusals.notFound
  if (progressOf(record).status !== 'success') return refusals.invalid
  const isFailure = troubleIn(world).kind === 'fail'
  removeTranslations(world, record.id)
  records(world).put({
    ...record,
    translation: '',
    startedAt: Date.now(),
    hasSpeakers: !isFailure,
    isSpeakerFailure: isFailure,
  })
  return undefined
})

/** Once: what fails again needs somebody to look at it. */
api.post('/api/retry-transcript/:id', ({ world, asker, params }) => {
  const record = findRecord(world, asker.space, params.id)
  if (!record) return refusals.notFound
  // The copy stored below has isRetried set, so a second retry ends here.
  if (progressOf(record).status !== 'failed' || record.isRetried) return refusals.invalid
  const isFailure = troubleIn(world).kind === 'fail'
  records(world).put({ ...record, startedAt: Date.now(), isFailure, isRetried: true })
  const hasTodos = todos(world)
    .all()
    .some((todo) => todo.record === record.id)
  if (!hasTodos) putTodosOf(world, record)
  return undefined
})
