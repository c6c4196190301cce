import { api } from '../api.ts'
import { folders, foldersOf } from '../data/folders.ts'
import { recordItem } from '../data/recordAnswers.ts'
import { listedRecords, numberOf } from '../data/records.ts'
import { dateText } from '../dates.ts'
import { pageOf } from '../paging.ts'
import { refusals } from '../refusals.ts'

api.get('/api/folders', ({ world, asker, query }) => {
  const inside = listedRecords(world, asker.space)
  const list = foldersOf(world, asker.space).map((folder) => ({
    id: numberOf(folder),
    public_id: folder.id,
    name: folder.name,
    created_at: dateText(folder.createdAt),
    file_count: inside.filter((record) => record.folder === folder.id).length,
  }))
  return pageOf(list, query)
})

api.get('/api/folders/:id/files', (request) => {
  const { world, asker, params, query } = request
  if (folders(world).get(params.id)?.space !== asker.space) return refusals.notFound
  const inside = listedRecords(world, asker.space)
    .filter((record) => record.folder === params.id)
    .toSorted((one, other) => other.filedAt - one.filedAt)
  const page = pageOf(inside, query)
  return { ...page, list: page.list.map((record) => recordItem(request, record, asker.account.id)) }
})
