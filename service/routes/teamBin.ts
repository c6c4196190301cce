/*
 * Lists a team's deleted files, restores them and starts deleting them for good. A record in the
 * bin is an ordinary record with a time in binnedAt; restoring clears that time, and purging adds
 * a purge start from which purgeStatusOf tells the state. Restoring is open to members, purging to
 * managers.
 */
import { managerApi, teamApi } from '../api.ts'
import { binOf, findInBin, purgeStatusOf } from '../data/bin.ts'
import { findFolder } from '../data/folders.ts'
import { isNamedLike, recordName } from '../data/recordAnswers.ts'
import { findRecord, records, type AudioRecord } from '../data/records.ts'
import { nameOf } from '../data/teamAnswers.ts'
import { membershipOf } from '../data/teams.ts'
import { dateText } from '../dates.ts'
import { pageOf } from '../paging.ts'
import { refuse, refusals } from '../refusals.ts'
import type { World } from '../world.ts'

teamApi.get('/api/team/trash', ({ world, asker: { space }, query }) => {
  const { keyword, manager_user_id: manager } = query
  // Filters before paging, so that a page is cut from the matches. Without a manager in the query,
  // anybody's files match.
  const found = binOf(world, space).filter(
    (record) => isNamedLike(record, keyword) && (!manager || record.manager === manager),
  )
  const page = pageOf(found, query)
  return { ...page, list: page.list.map((record) => binItem(world, record)) }
})

function binItem(world: World, record: AudioRecord) {
  // The manager may have no membership any more; the name is then empty, while the ID stays.
  const manager = membershipOf(world, record.space, record.manager)?.member
  return {
    public_id: record.id,
    audio_public_id: record.id,
    title: recordName(record),
    manager: { public_id: record.manager, display_name: manager ? nameOf(world, manager) : '' },
    deleted_at: dateText(record.binnedAt),
    purge_status: purgeStatusOf(record),
  }
}

/** Every member may have a file back, into the folder that they choose; 0 stands for none. */
teamApi.post('/api/team/trash/audio/:id/restore', ({ world, asker: { space }, params, body }) => {
  // Number 0, text "0" and a missing folder all become "0", which means no folder.
  const wanted = String(body.folder_id ?? 0)
  const folder = findFolder(world, space, wanted)
  if (!folder && wanted !== '0') return noSuchFolder
  const record = findInBin(world, space, params.id)
  // Whoever asks again, or was slower than somebody else, has what they want.
  if (!record) return findRecord(world, space, params.id) ? undefined : refusals.notFound
  // Holds after a failed purge too, since the purge entry is still there.
  if (record.purge) return beingDeleted
  records(world).put({ ...record, binnedAt: 0, folder: folder?.id ?? '', filedAt: Date.now() })
})

/** Begins to delete a file for good, or tries once more after a failure. */
managerApi.delete('/api/team/trash/audio/:id', ({ world, asker: { space }, params }) => {
  const record = findInBin(world, space, params.id)
  if (!record) return refusals.notFound
  const status = purgeStatusOf(record)
  // Answers with success but leaves startedAt alone; otherwise each repeated request would put off
  // the end.
  if (status === 'pending' || status === 'processing') return
  // Replaces an earlier failure with a fresh start time.
  records(world).put({ ...record, purge: { startedAt: Date.now(), isFailure: false } })
})

/**
 * Created when the module loads, before a request can reach the routes above that return it.
 */
const noSuchFolder = refuse(404, [
  '文件夹不存在，请重新选择',
  '資料夾不存在，請重新選擇',
  'This folder is gone. Please choose another one.',
  'フォルダーが見つかりません。もう一度選択してください。',
])

const beingDeleted = refuse(409, [
  '该文件已开始永久删除，无法恢复',
  '此檔案已開始永久刪除，無法還原',
  'This file can’t be restored: deleting it forever has begun',
  'このファイルは完全な削除が始まっているため、復元できません',
])
