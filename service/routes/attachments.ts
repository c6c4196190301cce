/*
 * Lists the pictures of a record and deletes single ones. Both routes look the record up in the
 * asker's space first, so a foreign id answers like an unknown one.
 */
import { api } from '../api.ts'
import { removeObjects } from '../data/objects.ts'
import { picturesOf } from '../data/recordAnswers.ts'
import { attachments, findRecord } from '../data/records.ts'
import { rowsOf } from '../paging.ts'
import { refusals } from '../refusals.ts'

api.get('/api/attachments', (request) => {
  const { world, asker, query } = request
  const record = findRecord(world, asker.space, query.audio_public_id ?? '')
  return record ? rowsOf('attachments', picturesOf(request, record), query) : refusals.notFound
})

api.delete('/api/attachments/:id', async ({ world, asker, params }) => {
  const picture = attachments(world).get(params.id)
  if (!picture || !findRecord(world, asker.space, picture.record)) return refusals.notFound
  // The entry goes before the object, so no listing offers a picture whose object is already gone.
  attachments(world).remove(picture.id)
  await removeObjects(world, [picture.key])
  return undefined
})
