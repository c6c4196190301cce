/*
 * Deletes records at the service, singly or in a batch, and then takes them out of the loaded
 * list. Both ways run through `remove`, which refuses while a listed record is in progress, sends
 * the request by way of `sendInSpace` and shows the outcome in a toast. Only an answer with code
 * 200 reaches `forget`, which brings the list, the next page, the polled ids and the cache into
 * line.
 */
import { writeFailure } from '@/common/failureText'
import { translate } from '@/common/i18n'
import { notWritten, sendThoseLeft, stillListed, written } from '@/common/lookup'
import { fetchAudioList } from '@/common/records/recordApi'
import { apiRequest, type ApiResponse } from '@/common/request'
import { sendInSpace } from '@/common/team/spaceWork'
import { showAppToast } from '@/common/toast'
import { removeRemindersOf } from '@/common/todos/calendarReminders'
import { isInProgressStatus } from '@/common/types/recording'
import { closePages } from '@/platform/pages/pages'
import { hideLoading, showLoading } from '@/platform/surfaces/loading'
import { pollingAudioIds } from '../statusPoll'
import { cloudList, CloudListQuery, saveCloudListCache } from './cloudList'

/** Deletes a record by its number. The page of a record ("detail") closes with it. */
export async function deleteCloudRecord(id: number, context: string) {
  const isDeleted = await remove([id], async () => {
    const answer = await requestDeletion(String(id))
    // A record that was gone before counts as written, not as a failure.
    return isAlreadyDeletedAnswer(answer.code, answer.message) ? written() : answer
  })
  if (isDeleted && context === 'detail') await closePages()
}

export async function deleteCloudRecords(ids: number[]) {
  const send = (audio_ids: readonly number[]) => requestDeletion('batch', { audio_ids })
  await remove(ids, (isHere) => sendThoseLeft(ids, send, () => findLeft(ids), isHere))
}

/** Whether the service says that the record was gone before. */
export function isAlreadyDeletedAnswer(code: number, message: string): boolean {
  return (
    code === 404 || /不存在|已删除|找不到|not found|does not exist|already deleted/i.test(message)
  )
}

/** Whether they are gone; the user has been told. */
async function remove(
  ids: number[],
  send: (isHere: () => boolean) => Promise<ApiResponse>,
): Promise<boolean> {
  // Taken before anything is sent, as `forget` drops these records later and the reminders need
  // their public ids. One record in progress stops the whole batch; ids that aren't loaded pass
  // unchecked.
  const listed = cloudList.value.filter(({ id }) => ids.includes(id))
  if (listed.some(({ list_status }) => isInProgressStatus(list_status))) {
    showAppToast({ title: translate('store.userList.cannotDeleteWhileProcessing') })
    return false
  }
  showLoading({ title: translate('public.requestLoading') })
  const answer = await sendInSpace('moveToRecycle', send, {
    name: `record:${ids.join()}`,
    async find() {
      const left = await findLeft(ids)
      // An empty list is truthy, so its length decides: [] means written, [7] not written. Without
      // a list the outcome stays open.
      return left && (left.length ? notWritten : written())
    },
    taken: () => removeRemindersOf(listed.flatMap(({ public_id }) => public_id ?? [])),
  })
  hideLoading()
  if (!answer) return false
  const isDeleted = answer.code === 200
  if (isDeleted) forget(ids)
  const title = isDeleted
    ? translate('store.userList.deleteSuccess')
    : writeFailure(answer, translate('store.userList.deleteFailed'))
  showAppToast({ title })
  return isDeleted
}

const requestDeletion = (path: string, data?: object) =>
  apiRequest({ url: `api/audio-delete/${path}`, method: 'DELETE', data })

const findLeft = (ids: number[]) =>
  stillListed(
    (page, page_size) =>
      fetchAudioList({ page, page_size, status: '', start_time: '', end_time: '' }),
    ids,
    ({ id }) => id,
  )

function forget(ids: number[]) {
  const gone = new Set(ids)
  const left = cloudList.value.filter(({ id }) => !gone.has(id))
  if (left.length === cloudList.value.length) return
  cloudList.value = left
  // The pages at the service have moved up: none of its records is to fall between two.
  const nextPage = Math.floor(left.length / CloudListQuery.page_size) + 1
  // With 60 records loaded, 20 to a page and page 4 next, one deletion leaves 59: floor(59 / 20) +
  // 1 = 3, so page 3 is asked for again. The minimum keeps a page that is already lower.
  CloudListQuery.page = Math.min(CloudListQuery.page, nextPage)
  const listed = new Set(left.map(({ public_id }) => public_id))
  pollingAudioIds.value = pollingAudioIds.value.filter((id) => listed.has(id))
  // Comes last, because it stores what `cloudList` holds by now.
  saveCloudListCache()
}
