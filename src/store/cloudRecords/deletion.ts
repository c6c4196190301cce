import { failureText } from '@/common/failureText'
import { translate } from '@/common/i18n'
import { apiRequest } from '@/common/request'
import { showAppToast } from '@/common/toast'
import { isPendingOrProcessing } from '@/common/types/recording'
import { closePages } from '@/platform/pages/pages'
import { hideLoading, showLoading } from '@/platform/surfaces/loading'
import { pollingAudioIds } from '../statusPoll'
import { cloudList, CloudListQuery, saveCloudListCache } from './cloudList'

/** Deletes a record by its number. The page of a record ("detail") closes with it. */
export async function deleteCloudRecord(id: number, context: string) {
  if (refusesWhileBusy(isListedAsBusy(id))) return
  const answer = await requestDeletion(`api/audio-delete/${id}`)
  const { code, message } = answer
  const isGone = isAlreadyDeletedAnswer(code, message) && forget([id])
  if (code === 200) forget([id])
  const isDeleted = code === 200 || isGone
  showAppToast({
    title: isDeleted
      ? translate('store.userList.deleteSuccess')
      : failureText(answer) || translate('store.userList.deleteFailed'),
  })
  if (isDeleted && context === 'detail') await closePages()
}

export async function deleteCloudRecords(ids: number[]) {
  if (refusesWhileBusy(ids.some(isListedAsBusy))) return
  const { code } = await requestDeletion('api/audio-delete/batch', { audio_ids: ids })
  if (code === 200) forget(ids)
  const outcome = code === 200 ? 'deleteSuccess' : 'deleteFailed'
  showAppToast({ title: translate(`store.userList.${outcome}`) })
}

/** Whether the service says that the record was gone before. */
export function isAlreadyDeletedAnswer(code: number, message: string): boolean {
  return (
    code === 404 || /不存在|已删除|找不到|not found|does not exist|already deleted/i.test(message)
  )
}

function isListedAsBusy(id: number): boolean {
  const listed = cloudList.value.find((record) => record.id === id)
  return listed !== undefined && isPendingOrProcessing(listed.list_status)
}

function refusesWhileBusy(isBusy: boolean): boolean {
  if (isBusy) showAppToast({ title: translate('store.userList.cannotDeleteWhileProcessing') })
  return isBusy
}

async function requestDeletion(url: string, data?: object) {
  showLoading({ title: translate('public.requestLoading') })
  const answer = await apiRequest({ url, method: 'DELETE', data })
  hideLoading()
  return answer
}

/** False when none of them was in the list. */
function forget(ids: number[]): boolean {
  const gone = new Set(ids)
  const left = cloudList.value.filter(({ id }) => !gone.has(id))
  if (left.length === cloudList.value.length) return false
  cloudList.value = left
  // The pages at the service have moved up: none of its records is to fall between two.
  const nextPage = Math.floor(left.length / CloudListQuery.page_size) + 1
  CloudListQuery.page = Math.min(CloudListQuery.page, nextPage)
  const listed = new Set(left.map(({ public_id }) => public_id))
  pollingAudioIds.value = pollingAudioIds.value.filter((id) => listed.has(id))
  saveCloudListCache()
  return true
}
