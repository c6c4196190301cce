import { ref, shallowRef } from 'vue'
import { fetchRecordDetail } from '@/common/detail/detailApi'
import { refusalWords } from '@/common/failureText'
import { translate } from '@/common/i18n'
import {
  buildUploadTaskBody,
  outcomeOf,
  submitLocalRecording,
} from '@/common/records/localRecordingSubmission'
import { mapRemoteRecord } from '@/common/records/mapRemoteRecord'
import { fetchAudioList } from '@/common/records/recordApi'
import { checkTeamAccess, explainTeamDenial, reportTeamAccessError } from '@/common/team/teamAccess'
import {
  belongsToCurrentWorkspace,
  captureWorkspaceContext,
  isSameWorkspace,
  WorkspaceAccessError,
  type WorkspaceContext,
} from '@/common/team/workspaceContext'
import { parseTime } from '@/common/time'
import { showAppToast } from '@/common/toast'
import type { ApiResponse } from '@/common/request'
import { trackClick } from '@/common/tracking/tracking'
import type { RecordingItem } from '@/common/types/recording'
import { pageOf, readAudioIdRef, readAudioListItem } from '@/common/types/records'
import { isConnected } from '@/platform/plugins/ts-networkInfo'
import { moveDraftText, newInSpace, type DraftPlace } from '../drafts'
import { cloudList, initUserList, syncNewestCloudRecord } from '../userListStore'
import { deleteLocalRecords } from './deletion'
import { applyLateChanges, forgetLateChanges, hasSound, lateChanges } from './lateChanges'
import { findLocalRecord, isInList, LocalListStore, patchRecord } from './localList'
import { findStrandedRecords, isStranded } from './strandedRecords'
import { withoutKeys } from './recordSpace'
import { clearUploadProgress, uploadingRecordIds } from './transfers'

/** Grows when a record of this phone has become one of the service. */
export const submittedCleanupVersion = ref(0)

/** What a member of a team needs to be allowed for a record to go there. */
export function operationFor({ source }: RecordingItem) {
  return source === 'recording' ? 'recording-save' : 'import'
}

/**
 * Asks the service to make a record of files that it has. The record stays on the phone until a list
 * of the service shows it: whatever happens in between, it is in one of the two.
 *
 * Throws a `WorkspaceAccessError` when the user may not do this here; then nothing was sent.
 *
 * @param isWanted The user has asked for this very record, and hears in any case why it is refused.
 */
export async function submitUploadTask(
  record: RecordingItem,
  context: WorkspaceContext,
  isWanted: boolean,
) {
  const { id, source = '', duration, network_task_id = 0 } = record
  trackClick('创建任务', {
    page_model: 435,
    file_path_key: record.file_path_oss_key,
    source,
    duration,
    network_task_id,
  })
  await checkTeamAccess(context, operationFor(record), duration).catch((denial) => {
    // The user has gone to another space: the service decides.
    if (isSameWorkspace(context)) throw denial
  })
  if (!isInList(record)) return
  // Until there is a clear answer, nobody but the user may send it again.
  const isRepeated = record.status === 'create_pending'
  const statusIfRefused = isRepeated ? 'create_pending' : 'waiting'
  if (!isConnected()) {
    patchRecord(id, { status: statusIfRefused, process: 0 })
    return
  }

  patchRecord(id, { status: 'create_pending', process: 0, submitted_at: Date.now() })
  clearUploadProgress(id)
  const forgetSession = () => void patchRecord(id, { recording_session_id: '' })
  const answer = await submitLocalRecording(
    buildUploadTaskBody(record),
    forgetSession,
    context,
  ).catch((denial) => {
    patchRecord(id, { status: statusIfRefused })
    throw denial
  })
  if (!isInList(record)) return confirmSubmissions()

  switch (outcomeOf(answer)) {
    case 'created':
      patchRecord(id, { public_id: readAudioIdRef(answer.data).public_id })
      await handOver(record, context)
      return
    case 'uncertain':
      await confirmSubmissions(id)
      if (!isInList(record)) return
      reportTeamAccessError(new WorkspaceAccessError('uncertain', '', context))
      return
    case 'no sound':
      patchRecord(id, { status: 'failed' })
      break
    case 'no file':
      // The next try uploads them all again: at once when its user has asked for this one.
      patchRecord(id, { status: 'waiting', ...withoutKeys(record) })
      if (isRepeated) return
      break
    case 'refused':
      patchRecord(id, { status: statusIfRefused })
  }
  if (isSameWorkspace(context)) await tellRefusal(record, answer, isWanted)
}

/** Why the service refuses records, as far as the user has been told since the app began. */
const toldRefusals = new Map<number, string>()

async function tellRefusal(record: RecordingItem, answer: ApiResponse, isWanted: boolean) {
  const title = refusalWords(answer) || translate('store.list.submitFailed')
  const isKnown = toldRefusals.get(record.id) === title && !isWanted
  toldRefusals.set(record.id, title)
  if (isKnown) return
  const isExplained = answer.code === 403 && (await explainTeamDenial(operationFor(record)))
  if (!isExplained) showAppToast({ title })
}

/** The record leaves the phone as soon as the user sees it in the list of the service. */
async function handOver({ id, public_id = '' }: RecordingItem, context: WorkspaceContext) {
  if (!isSameWorkspace(context)) return
  let isListed = await syncNewestCloudRecord(public_id)
  if (!isListed && isSameWorkspace(context)) {
    await initUserList()
    isListed = cloudList.value.some((record) => record.public_id === public_id)
  }
  if (isListed && isSameWorkspace(context)) await removeHandedOver([{ id, public_id }])
}

/** What records of this phone have become at the service, for whoever still sees the old ones. */
const successors = new Map<number, string>()

/** "" for a record that is still on the phone. */
export function successorOf(id = 0): string {
  return findLocalRecord(id) ? '' : (successors.get(id) ?? '')
}

interface Arrival {
  /** On this phone. */
  id: number
  public_id: string
}

async function removeHandedOver(arrived: Arrival[]) {
  for (const { id, public_id } of arrived) {
    successors.set(id, public_id)
    // A comment or a question that was begun while recording can still be sent.
    const places: [DraftPlace, DraftPlace][] = [
      [
        ['recording comment', String(id)],
        ['comment', public_id],
      ],
      [['recording question', String(id)], newInSpace('question', public_id)],
      [['recording question', String(id), 'files'], newInSpace('question', public_id, 'files')],
    ]
    for (const [from, to] of places) moveDraftText(from, to)
  }
  // The user may have been faster.
  await deleteLocalRecords(arrived.map(({ id }) => id)).catch(() => false)
  submittedCleanupVersion.value++
}

/** Removes the records that these ones of the service were made of. */
export function reconcileSubmittedRecords(cloudItems: readonly RecordingItem[]) {
  applyLateChanges(cloudItems)
  const arrived = arrivedAmong(cloudItems)
  if (arrived.length) void removeHandedOver(arrived)
}

function arrivedAmong(cloudItems: readonly RecordingItem[], settling?: number): Arrival[] {
  return unconfirmedRecords(settling).flatMap((record) => {
    const item = cloudItems.find((one) => isMadeOf(one, record))
    return item ? [{ id: record.id, public_id: item.public_id ?? '' }] : []
  })
}

/** An answer may have been lost, and its id with it: the service still names the file. */
function isMadeOf(item: RecordingItem, { public_id, file_path_oss_key }: RecordingItem) {
  return public_id ? item.public_id === public_id : hasSound(item, file_path_oss_key)
}

/** Whether the list shows the record of the service beside that of the phone. */
export function isSeenTwice(id: number | string = 0): boolean {
  const record = findLocalRecord(id)
  return record !== null && cloudList.value.some((item) => isMadeOf(item, record))
}

function unconfirmedRecords(settling?: number) {
  return LocalListStore.list.filter(
    (record) =>
      record.status === 'create_pending' &&
      (record.id === settling || !uploadingRecordIds.has(record.id)) &&
      (belongsToCurrentWorkspace(record) || isStranded(record)),
  )
}

const readPage = pageOf(readAudioListItem)
const pageSize = 100
/** In ms. The clocks of phone and service may differ. */
const hour = 60 * 60 * 1000
const day = 24 * hour

/**
 * Looks whether the service has made the records whose answers were lost.
 *
 * @param settling The record whose request has just ended without a clear answer.
 */
export async function confirmSubmissions(settling?: number) {
  const context = captureWorkspaceContext()
  const startedAt = Date.now()
  // Those of this space: its user may have gone to another one by the end.
  const waiting = lateChanges()
  await findStrandedRecords()
  const seen = await lookForArrivals(context, settling)
  if (!seen) return
  // Their requests never arrived.
  const lost = waiting.filter(
    ({ key, submittedAt }) =>
      Math.abs(startedAt - submittedAt) > hour && !seen.some((item) => hasSound(item, key)),
  )
  forgetLateChanges(lost.map(({ key }) => key))
  await findDeletedRecords(context)
  if (!isSameWorkspace(context)) return
  const unseen = unconfirmedRecords()
  missing.value = new Set(unseen.filter(isOverdue).map(({ id }) => id))
  const isTooEarly = unseen.length > missing.value.size
  if (isTooEarly) nextLook ||= setTimeout(lookAgain, requestPatience)
}

/**
 * Goes through the records of the service, from the newest to where none of ours can be any more, and
 * removes what it finds from the phone. Answers all that it saw; nothing when it ended early.
 */
async function lookForArrivals(
  context: WorkspaceContext,
  settling?: number,
): Promise<RecordingItem[] | undefined> {
  const seen: RecordingItem[] = []
  for (let page = 1; ; page++) {
    const asked = [
      ...unconfirmedRecords(settling).map(({ submitted_at, time }) => submitted_at ?? Number(time)),
      ...lateChanges().map(({ submittedAt }) => submittedAt),
    ]
    if (!asked.length || !isConnected() || !context.loginToken) return
    const query = { page, page_size: pageSize, sort_order: 'desc' }
    const { code, data } = await fetchAudioList(query)
    if (code !== 200 || !isSameWorkspace(context)) return
    const { list, rowCount } = readPage(data)
    const items = list.map(mapRemoteRecord)
    seen.push(...items)
    applyLateChanges(items)
    const arrived = arrivedAmong(items, settling)
    if (arrived.length) {
      // Nobody looks for them in vain meanwhile.
      await initUserList()
      await removeHandedOver(arrived)
    }
    const oldest = parseTime(list.at(-1)?.created_at ?? '') ?? 0
    if (rowCount < pageSize || oldest < Math.min(...asked) - day) return seen
  }
}

/** The latest look at their space has not found them. */
const missing = shallowRef<ReadonlySet<number>>(new Set())
let nextLook = 0

function lookAgain() {
  nextLook = 0
  void confirmSubmissions()
}

/** Somebody may have deleted what the service had made of a record, and no list will ever show it. */
async function findDeletedRecords(context: WorkspaceContext) {
  const overdue = unconfirmedRecords().filter(belongsToCurrentWorkspace).filter(isOverdue)
  for (const record of overdue) {
    const { id, public_id } = record
    if (!public_id) continue
    const { code } = await fetchRecordDetail(public_id, false)
    if (!isSameWorkspace(context)) return
    if (code === 404 && record.public_id === public_id) patchRecord(id, { public_id: '' })
  }
}

/** The service may still be at work on a request that is younger. In ms. */
const requestPatience = 60_000

/** Whether the user may have it sent again: the service was asked, and would have shown it by now. */
export function mayBeSentAgain(record: RecordingItem) {
  const { id, public_id, file_path_oss_key } = record
  const isMissing = missing.value.has(id) && isOverdue(record)
  return isStranded(record) || (!public_id && file_path_oss_key !== '' && isMissing)
}

/** Clocks also jump back. */
function isOverdue({ submitted_at = 0 }: RecordingItem) {
  return Math.abs(Date.now() - submitted_at) >= requestPatience
}
