import { ref } from 'vue'
import { fetchAudioStatus } from '@/common/records/recordApi'
import { latestRun } from '@/common/latestRun'
import { listOf } from '@/common/json'
import { watchWrites } from '@/common/runningWrites'
import { isInProgressStatus, type RecordingItem } from '@/common/types/recording'
import { readAudioTaskStatus, type AudioTaskStatus } from '@/common/types/records'
import { logFor } from '@/platform/log'
import { sleep } from '@/platform/sleep'
import { cloudList, saveCloudListCache } from './cloudRecords/cloudList'
import { isCloudListStale } from './cloudRecords/recordChanges'
import { spaceIdentity } from './spaceIdentity'
import { isWorkspaceUsable } from './workspaceSession'

const { error } = logFor('store/userListStore')

/** The records that the service is still busy with, or has more to tell about. */
export const pollingAudioIds = ref<string[]>([])

/** From one answer to the next question, in ms. */
const statusPollInterval = 5000

const polls = latestRun(spaceIdentity)
let isEnabled = false
/** The identity of the space whose records are followed right now; 0 for none. */
let followedSpace = 0

export function trackProcessingRecord({ list_status, public_id = '' }: RecordingItem) {
  const isNew = public_id.startsWith('aud_') && !pollingAudioIds.value.includes(public_id)
  if (isNew && isInProgressStatus(list_status)) pollingAudioIds.value.push(public_id)
}

/**
 * For what only the service can tell of a record of the list, such as how much the assistant was asked
 * about it. `id` may also be its number.
 */
export function lookAtRecord(id: string) {
  const record = cloudList.value.find((one) => one.public_id === id || String(one.id) === id)
  const { public_id = '' } = record ?? {}
  if (!public_id || pollingAudioIds.value.includes(public_id)) return
  pollingAudioIds.value.push(public_id)
  startStatusPollIfIdle()
}

/** For a page that shows the records: from now on they follow what the service does. */
export function resumeStatusPolling() {
  if (!isWorkspaceUsable()) return
  isEnabled = true
  startStatusPollIfIdle()
}

export function stopStatusPolling() {
  isEnabled = false
  followedSpace = 0
  polls.cancel()
}

export function startStatusPollIfIdle() {
  const isIdle = followedSpace !== spaceIdentity()
  if (isEnabled && isIdle && pollingAudioIds.value.length > 0) void followProcessing()
}

async function followProcessing() {
  const isCurrent = polls.start()
  followedSpace = spaceIdentity()
  while (isCurrent() && pollingAudioIds.value.length > 0) {
    const ids = [...pollingAudioIds.value]
    const writes = watchWrites('record')
    const { code, data } = await fetchAudioStatus(ids)
    if (!isCurrent()) return
    // What was read during a change may be older than the list: the next answer tells.
    if (code === 200 && !writes.overlapped()) applyStatuses(ids, data)
    if (pollingAudioIds.value.length > 0) await sleep(statusPollInterval)
  }
  if (isCurrent()) followedSpace = 0
}

const readStatuses = listOf(readAudioTaskStatus)

function applyStatuses(ids: readonly string[], data: unknown) {
  if (!Array.isArray(data)) {
    error('轮训状态失败:', 'Invalid audio status response')
    return
  }
  // Of several about one record, the first counts.
  const statuses = new Map(
    readStatuses(data)
      .toReversed()
      .map((status) => [status.audio_public_id, status]),
  )
  // Of what somebody has deleted, the service says nothing: the next load of the list tells.
  if (ids.some((id) => !statuses.has(id))) isCloudListStale.value = true
  const listed = new Set(cloudList.value.map(({ public_id }) => public_id))
  const isOver = (id: string) => ['success', 'failed'].includes(statuses.get(id)?.list_status ?? '')
  pollingAudioIds.value = pollingAudioIds.value.filter((id) => listed.has(id) && !isOver(id))
  let isChanged = false
  const records = cloudList.value.map((record) => {
    const status = statuses.get(record.public_id ?? '')
    const changed = status ? withStatus(record, status) : record
    isChanged ||= changed !== record
    return changed
  })
  if (!isChanged) return
  cloudList.value = records
  saveCloudListCache()
}

/** The same object when the status says nothing new: then no row is drawn again. */
function withStatus(record: RecordingItem, status: AudioTaskStatus): RecordingItem {
  const { list_status, ai_topics, ai_title, outputs, generation_status } = status
  const changed = {
    ...record,
    list_status,
    ai_topics,
    name: ai_title || record.name,
    outputs: outputs ?? record.outputs,
    generation_status: generation_status ?? record.generation_status,
  }
  return JSON.stringify(changed) === JSON.stringify(record) ? record : changed
}
