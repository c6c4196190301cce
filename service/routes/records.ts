import { api } from '../api.ts'
import { findInBin } from '../data/bin.ts'
import { bookmarkOf, putBookmark } from '../data/bookmarks.ts'
import { findFolder } from '../data/folders.ts'
import { removeObjects } from '../data/objects.ts'
import { progressOf } from '../data/progress.ts'
import { isNamedLike, recordItem, recordStatus } from '../data/recordAnswers.ts'
import { changeRecord } from '../data/recordChanges.ts'
import { findRecord, listedRecords, records, removeRecords } from '../data/records.ts'
import type { Asker } from '../data/tokens.ts'
import { texts } from '../json.ts'
import { pageOf } from '../paging.ts'
import { refusals } from '../refusals.ts'
import type { World } from '../world.ts'

api.get('/api/audio-list', (request) => {
  const { world, asker, query } = request
  const { filename = '', sort_order, is_collect, status = '', source = '' } = query
  const found = listedRecords(world, asker.space).filter(
    (record) =>
      isNamedLike(record, filename) &&
      (!status || progressOf(record).status === status) &&
      (!source || source.split(',').includes(record.source)) &&
      (is_collect !== 'true' || bookmarkOf(world, record.id, asker.account.id).collectedAt > 0),
  )
  const page = pageOf(sort_order === 'asc' ? found.toReversed() : found, query)
  const list = page.list.map((record) => recordItem(request, record, asker.account.id))
  return { ...page, list }
})

/** For choosing some of them: those of a folder, or all. */
api.get('/api/audio-list/simple', (request) => {
  const { world, asker, query } = request
  const { filename = '', folder_id: id = '' } = query
  const folder = Number(id) === 0 ? undefined : findFolder(world, asker.space, id)
  if (!folder && Number(id) !== 0) return refusals.notFound
  const found = listedRecords(world, asker.space).filter(
    (record) => isNamedLike(record, filename) && (!folder || record.folder === folder.id),
  )
  const page = pageOf(found, query)
  return { ...page, list: page.list.map((record) => recordItem(request, record, asker.account.id)) }
})

api.get('/api/audio-status', (request) => {
  const { world, asker, query } = request
  const { audio_public_id_list: ids = '' } = query
  return ids
    .split(',')
    .flatMap((id) => findRecord(world, asker.space, id) ?? [])
    .map((record) => recordStatus(request, record, asker.account.id))
})

api.put('/api/audio-update/:id', ({ world, asker, params, body }) => {
  const record = findRecord(world, asker.space, params.id)
  return record ? changeRecord(world, record, body) : refusals.notFound
})

api.post('/api/audio/collect', ({ world, asker, body }) => {
  const record = findRecord(world, asker.space, texts(body, 'audio_public_id').audio_public_id)
  if (!record) return refusals.notFound
  const bookmark = bookmarkOf(world, record.id, asker.account.id)
  putBookmark(world, { ...bookmark, collectedAt: body.collect === true ? Date.now() : 0 })
})

api.post('/api/audio/mark-read', ({ world, asker, body }) => {
  const record = findRecord(world, asker.space, texts(body, 'audio_public_id').audio_public_id)
  if (!record) return refusals.notFound
  putBookmark(world, { ...bookmarkOf(world, record.id, asker.account.id), isRead: true })
})

/** Deletes the sound of a recording. All that was written about it stays. */
api.delete('/api/audio-file/:id', async ({ world, asker, params }) => {
  const record = findRecord(world, asker.space, params.id)
  if (!record) return refusals.notFound
  records(world).put({ ...record, sound: '', size: 0 })
  await removeObjects(world, [record.sound])
  return undefined
})

/** The app names the records by their ids or by the numbers in them. */
api.delete('/api/audio-delete/batch', ({ world, asker, body }) => {
  const ids = [body.audio_ids, body.audio_public_ids].find(Array.isArray) ?? []
  return deleteRecords(world, asker, [...new Set(ids.map(String))])
})

api.delete('/api/audio-delete/:id', ({ world, asker, params }) =>
  deleteRecords(world, asker, [params.id]),
)

api.delete('/api/team/audio/:id', ({ world, asker, params }) =>
  asker.membership ? deleteRecords(world, asker, [params.id]) : refusals.notFound,
)

/**
 * A team can have its records back from its bin, where those stay as they are that an app deletes
 * again because it heard no answer. People delete their own for good.
 */
async function deleteRecords(world: World, { space, membership }: Asker, ids: string[]) {
  const shown = ids.flatMap((id) => findRecord(world, space, id) ?? [])
  const isKnown = shown.length > 0 || ids.some((id) => findInBin(world, space, id))
  if (!isKnown) return refusals.notFound
  if (!membership) await removeObjects(world, removeRecords(world, shown))
  else for (const record of shown) records(world).put({ ...record, binnedAt: Date.now() })
  return undefined
}
