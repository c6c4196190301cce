/*
 * Changes, deletes and moves records. Each write goes through `sendInSpace` with a name and a
 * `find`, which reads the service to tell whether the write has taken effect. A 200 is then noted
 * for the lists that show the records; other answers get a message for the user, and null is
 * passed on as it is.
 */
import {
  isCloudListStale,
  noteDeletedRecords,
  noteRecordChange,
} from '@/store/cloudRecords/recordChanges'
import { teamSession } from '@/store/workspaceSession'
import { fetchRecordDetail } from '../detail/detailApi'
import { writeFailure } from '../failureText'
import { translate } from '../i18n'
import { coerceObject, trimmedString } from '../json'
import { gone, notWritten, sendThoseLeft, stillListed, written } from '../lookup'
import type { ApiResponse } from '../request'
import { asDeletion, sendInSpace } from '../team/spaceWork'
import { removeRemindersOf } from '../todos/calendarReminders'
import {
  changeFolder,
  changesOf,
  recordApiAction,
  recycleTeamRecord,
  requestDeletions,
  type FileActionRequest,
} from './recordActionApi'
import { fetchAudioList } from './recordApi'
import { fetchWorkspaceList } from './workspaceLists'

// What the user does with the records of the current space, and whatever shows them follows.
// Each answer holds what they are told of it; null: there is nothing to tell.

export async function changeRecord(
  id: string,
  request: FileActionRequest,
): Promise<ApiResponse | null> {
  // An action that is neither "folder", "delete" nor "collect" is treated as a rename below. A
  // folder request without `remove` adds the record.
  const { action, title, collect = false, folderId = '', remove } = request
  if (action === 'folder') return moveRecords(folderId, remove ? 'remove' : 'add', [id])
  if (action === 'delete') return deleteRecord(id)

  const operation = action === 'collect' ? (collect ? 'collect' : 'uncollect') : 'rename'
  const answer = await sendInSpace(operation, () => recordApiAction(id, request), {
    name: `record:${id}`,
    async find() {
      const { code, data } = await fetchRecordDetail(id, false)
      // A 404 settles the matter, since the record is gone. Other failures leave open whether the
      // write arrived, hence null.
      if (code !== 200) return code === 404 ? gone : null
      const { ai_title, is_collect } = coerceObject(data)
      // Compares the record with what was asked for: a missing `is_collect` counts as not
      // collected, and a title has to be equal once trimmed.
      const isAsked =
        action === 'collect' ? Boolean(is_collect) === collect : trimmedString(ai_title) === title
      return isAsked ? written() : notWritten
    },
  })
  // The lists drop the record here as well, while the user is still told that it was already
  // deleted.
  if (answer?.code === 404) noteDeletedRecords([id])
  if (answer?.code !== 200) return inWords(answer)
  noteRecordChange(id, changesOf(request) ?? {})
  return answer
}

/** As the service has it by now. Nothing when that can't be read. */
export async function readRecordTitle(id: string): Promise<string | undefined> {
  // The title goes first, and the file name stands in when it is empty.
  const { code, data } = await fetchRecordDetail(id, false)
  const { ai_title, file_name } = coerceObject(data)
  return code === 200 ? trimmedString(ai_title) || trimmedString(file_name) : undefined
}

/** A team keeps it in its recycle bin. */
async function deleteRecord(id: string): Promise<ApiResponse | null> {
  return sendDeletion([id], {
    send() {
      // Read inside `send`, so the team and its token are those of the moment of sending.
      const { teamId, token } = teamSession
      return asDeletion(
        teamId ? recycleTeamRecord(id, token) : recordApiAction(id, { action: 'delete' }),
      )
    },
    async find() {
      const { code } = await fetchRecordDetail(id, false)
      // Here a 404 is the wished-for result and a 200 means that the record is still there.
      // Anything else proves neither.
      return code === 404 ? written() : code === 200 ? notWritten : null
    },
  })
}

/** All of them at once, also when others were faster with some. */
export async function deleteRecords(ids: readonly string[]): Promise<ApiResponse | null> {
  // Serves twice: to send only what is left, and to see afterwards whether anything is.
  const findLeft = () =>
    stillListed(
      (page, page_size) => fetchAudioList({ page, page_size }),
      ids,
      ({ public_id }) => public_id,
    )
  return sendDeletion(ids, {
    send: (isHere) => sendThoseLeft(ids, requestDeletions, findLeft, isHere),
    async find() {
      const left = await findLeft()
      // Null, for a list that couldn't be read, passes through. An empty array is truthy, so it
      // gets to the check of its length and counts as written.
      return left && (left.length ? notWritten : written())
    },
  })
}

async function sendDeletion(
  ids: readonly string[],
  {
    send,
    find,
  }: {
    send: (isHere: () => boolean) => Promise<ApiResponse>
    find: () => Promise<ApiResponse | null>
  },
): Promise<ApiResponse | null> {
  // The name begins with "record", which is what a list of records watches for by default: a load
  // that overlaps such a write is repeated.
  const answer = await sendInSpace('moveToRecycle', send, {
    name: `record:${ids.join()}`,
    find,
    taken: () => removeRemindersOf(ids),
  })
  // Deletions have a failure text of their own in place of the advice to check the network.
  if (answer?.code !== 200) return inWords(answer, translate('store.userList.deleteFailed'))
  noteDeletedRecords(ids)
  return answer
}

/** Into the folder, or out of it: all of them, or none. */
export async function moveRecords(
  folderId: string,
  action: 'add' | 'remove',
  ids: readonly string[],
): Promise<ApiResponse | null> {
  const operation = action === 'add' ? 'moveToFolder' : 'removeFromFolder'
  const findInside = () =>
    stillListed(
      (page, pageSize) => fetchWorkspaceList({ resource: 'folderFiles', folderId, page, pageSize }),
      ids,
      ({ public_id }) => public_id,
    )

  const change = (some: readonly string[]) => changeFolder(folderId, action, some)
  // An addition sends the whole set again. A removal can be narrowed down with `findInside` to the
  // records that are still in the folder.
  const send = (isHere: () => boolean) =>
    action === 'add' ? change(ids) : sendThoseLeft(ids, change, findInside, isHere)

  const answer = await sendInSpace(operation, send, {
    name: `record:${ids.join()}`,
    async find() {
      const inside = await findInside()
      // With three ids, an addition is done when all three are inside and a removal when none is.
      // Two of three count as not written either way.
      const wanted = action === 'add' ? ids.length : 0
      return inside && (inside.length === wanted ? written() : notWritten)
    },
  })
  // A 404 may mean the folder or a record. If the first record can still be found, the user is
  // told that the folder was deleted.
  if (answer?.code === 404 && !(await isRecordGone(ids))) {
    return { ...answer, message: translate('store.folder.alreadyDeleted') }
  }
  if (answer?.code !== 200) return inWords(answer)
  // A move notes no change to single records; it marks the whole cloud list as stale instead.
  isCloudListStale.value = true
  return answer
}

/**
 * Goes by the first id alone, and only a 404 counts: a failed request doesn't make a record gone.
 */
async function isRecordGone([id = '']: readonly string[]) {
  return (await fetchRecordDetail(id, false)).code === 404
}

function inWords(
  answer: ApiResponse | null,
  failed = translate('menu.checkNetworkText'),
): ApiResponse | null {
  if (!answer) return null
  // Deleted records have their own words, whatever `failed` says. The code stays in the copy, so
  // callers can still tell the cases apart.
  const isDeleted = answer.code === 404
  const message = isDeleted
    ? translate('store.userList.alreadyDeleted')
    : writeFailure(answer, failed)
  return { ...answer, message }
}
