import { publicApi } from '../api.ts'
import { findCard, notesOf } from '../data/cards.ts'
import { markThreads } from '../data/marks.ts'
import { cardItem, recordDetail, speakerNames, transcriptPage } from '../data/recordDetail.ts'
import type { AudioRecord } from '../data/records.ts'
import { noteAsSeen, sharedRecord } from '../data/shares.ts'
import { todoItem } from '../data/todoAnswers.ts'
import { todosOf } from '../data/todos.ts'
import type { Asker } from '../data/tokens.ts'
import type { Visit } from '../hosts.ts'
import { rowsOf, pageOf } from '../paging.ts'
import { refusals } from '../refusals.ts'

/** What people read of a recording that isn't theirs, by its share id. */
publicApi.get('/api/share/audio-detail/:id', (request) => {
  const { world, asker, params } = request
  const record = sharedRecord(world, params.id, asker?.account.id)
  if (!record) return refusalFor(params.id, asker)
  if (asker) noteAsSeen(world, record.id, asker.account.id)
  return detailForOthers(request, record, asker?.account.id)
})

publicApi.get('/api/share/transcript/:id', (request) => {
  const { world, asker, params, query } = request
  const record = sharedRecord(world, params.id, asker?.account.id)
  return record ? transcriptPage(request, record, query) : refusalFor(params.id, asker)
})

publicApi.get('/api/share/speaker-name-map/:id', (request) => {
  const { world, asker, params } = request
  const record = sharedRecord(world, params.id, asker?.account.id)
  return record ? speakerNames(request, record) : refusalFor(params.id, asker)
})

publicApi.get('/api/share/notes/:id', async ({ world, asker, params }) => {
  const record = sharedRecord(world, params.id, asker?.account.id)
  return record ? { ai_notes: await notesOf(world, record) } : refusalFor(params.id, asker)
})

publicApi.get('/api/share/cards/:id/:card', (request) => {
  const { world, asker, params } = request
  const record = sharedRecord(world, params.id, asker?.account.id)
  if (!record) return refusalFor(params.id, asker)
  const card = findCard(world, record, params.card)
  return card ? cardItem(request, record, card) : refusals.notFound
})

/** What the service proposed to the owner isn't settled yet. */
publicApi.get('/api/share/todos/:id', ({ world, asker, params, query }) => {
  const record = sharedRecord(world, params.id, asker?.account.id)
  if (!record) return refusalFor(params.id, asker)
  return pageOf(
    todosOf(world, record)
      .filter(({ proposal }) => !proposal)
      .map(todoItem),
    query,
  )
})

publicApi.get('/api/share/marks/:id', (request) => {
  const { world, asker, params, query } = request
  const record = sharedRecord(world, params.id, asker?.account.id)
  return record
    ? rowsOf('marks', markThreads(request, record, true), query)
    : refusalFor(params.id, asker)
})

/** Where its owner keeps the files is for the owner to know. */
async function detailForOthers(visit: Visit, record: AudioRecord, account = '') {
  const detail = await recordDetail(visit, record, account)
  return { ...detail, file_key: '', transcript_oss_key: '' }
}

/** Whether a team has such a recording is for its members to know. */
function refusalFor(shareId: string, asker: Asker | undefined) {
  if (!shareId.startsWith('aud_')) return refusals.notFound
  return asker ? refusals.notAllowed : refusals.signInAgain
}
