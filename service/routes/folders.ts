import { api } from '../api.ts'
import { findFolder, folders, foldersOf, type Folder } from '../data/folders.ts'
import { isNamedLike, recordItem } from '../data/recordAnswers.ts'
import { findRecord, listedRecords, newNumber, numberOf, records } from '../data/records.ts'
import { dateText } from '../dates.ts'
import { textList, texts, type JsonObject } from '../json.ts'
import { pageOf } from '../paging.ts'
import { refuse, refusals } from '../refusals.ts'
import type { World } from '../world.ts'

const longestName = 50

api.get('/api/folders', ({ world, asker, query }) => {
  const { folder_id: only, sort_type } = query
  const wanted = only && (findFolder(world, asker.space, only)?.id ?? 'none')
  const list = foldersOf(world, asker.space)
    .filter((folder) => !wanted || folder.id === wanted)
    .map((folder) => withFiles(world, folder))
  if (sort_type === 'added_at_desc') list.sort((one, other) => other.changedAt - one.changedAt)
  const page = pageOf(list, query)
  return { ...page, list: page.list.map(folderItem) }
})

api.post('/api/folders', ({ world, asker, body }) => {
  const name = readName(body)
  if (!name) return badName
  const folder = { id: `fld_${newNumber()}`, space: asker.space, name, createdAt: Date.now() }
  folders(world).put(folder)
  return folderItem(withFiles(world, folder))
})

api.put('/api/folders/:id/rename', ({ world, asker, params, body }) => {
  const folder = findFolder(world, asker.space, params.id)
  if (!folder) return refusals.notFound
  const name = readName(body)
  if (!name) return badName
  folders(world).put({ ...folder, name })
})

/** The app asks before whether a folder is empty; another phone may have filled it since. */
api.delete('/api/folders/:id', ({ world, asker, params }) => {
  const folder = findFolder(world, asker.space, params.id)
  if (!folder) return refusals.notFound
  if (withFiles(world, folder).files.length > 0) return notEmpty
  folders(world).remove(folder.id)
})

api.get('/api/folders/:id/files', (request) => {
  const { world, asker, params, query } = request
  const folder = findFolder(world, asker.space, params.id)
  if (!folder) return refusals.notFound
  const found = withFiles(world, folder).files.filter((file) => isNamedLike(file, query.filename))
  if (query.sort_type !== 'created_at_desc') {
    found.sort((one, other) => other.filedAt - one.filedAt)
  }
  const page = pageOf(found, query)
  return { ...page, list: page.list.map((record) => recordItem(request, record, asker.account.id)) }
})

/** Moves all of them or none. */
api.post('/api/folders/:id/files/batch', ({ world, asker, params, body }) => {
  const folder = findFolder(world, asker.space, params.id)
  const ids = [...new Set(textList(body, 'file_public_ids'))]
  const some = ids.flatMap((id) => findRecord(world, asker.space, id) ?? [])
  const { action } = texts(body, 'action')
  if (ids.length === 0 || (action !== 'add' && action !== 'remove')) return refusals.invalid
  if (!folder || some.length < ids.length) return refusals.notFound
  for (const record of some) {
    const isInside = record.folder === folder.id
    if (isInside === (action === 'add')) continue
    records(world).put({ ...record, folder: isInside ? '' : folder.id, filedAt: Date.now() })
  }
})

function withFiles(world: World, folder: Folder) {
  const files = listedRecords(world, folder.space).filter((record) => record.folder === folder.id)
  const changedAt = Math.max(folder.createdAt, ...files.map((file) => file.filedAt))
  return { folder, files, changedAt }
}

function folderItem({ folder, files }: ReturnType<typeof withFiles>) {
  return {
    id: numberOf(folder),
    public_id: folder.id,
    name: folder.name,
    created_at: dateText(folder.createdAt),
    file_count: files.length,
  }
}

/** "" when it can't be the name of a folder. */
function readName(body: JsonObject) {
  const name = texts(body, 'name').name.trim()
  return [...name].length > longestName ? '' : name
}

const badName = refuse(400, [
  '文件夹名称需为 1 至 50 个字符',
  '資料夾名稱需為 1 至 50 個字元',
  'A folder name has 1 to 50 characters',
  'フォルダー名は1～50文字で入力してください',
])

const notEmpty = refuse(409, [
  '请先移出文件夹中的文件',
  '請先移出資料夾中的檔案',
  'Remove the files from this folder first',
  '先にフォルダー内のファイルを移動してください',
])
