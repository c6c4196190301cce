import { openLogin } from '@/common/account/loginHost'
import { translate } from '@/common/i18n'
import { checkTeamAccess, reportTeamAccessError } from '@/common/team/teamAccess'
import {
  captureWorkspaceContext,
  claimRecordWorkspace,
  isSameWorkspace,
  WorkspaceAccessError,
  type WorkspaceContext,
} from '@/common/team/workspaceContext'
import { showAppToast } from '@/common/toast'
import type { RecordingItem } from '@/common/types/recording'
import { asFailure } from '@/platform/failure'
import { isGrowing } from '@/platform/files/growingFile'
import { logFor } from '@/platform/log'
import { onNetworkChange } from '@/platform/network'
import { isConnected } from '@/platform/plugins/ts-networkInfo'
import { audioLanguages, fetchAudioLanguages } from '../appStore'
import { usualRecognitionLanguage } from '../recording/recordingConfig'
import { hasLoginEnded, hasLoginToken } from '../userStore'
import { isLoginDoubtful, isWorkspaceSettled } from '../workspaceSession'
import { dropForgottenMedia } from './forgottenMedia'
import { convertRecordAudio, isConverting } from './localAudio'
import { findLocalRecord, isInList, isLiveRecord, LocalListStore, patchRecord } from './localList'
import { followsUser, moveRecord } from './recordSpace'
import { isStranded } from './strandedRecords'
import { uploadRecordFiles } from './uploadFiles'
import {
  clearUploadProgress,
  isDownloadActive,
  savingRecordIds,
  uploadingRecordIds,
} from './transfers'
import {
  confirmSubmissions,
  mayBeSentAgain,
  operationFor,
  submitUploadTask,
} from './uploadSubmission'

const { error } = logFor('store/listStore', '[checkLocalUpload]')
const { error: logUploadError } = logFor('store/listStore', '[LocalUpload]')

export type UploadReason = 'launch' | 'check' | 'refresh' | 'overview'

/**
 * Sends what waits on the phone, a little later: whoever calls has more urgent things to do. There is
 * no other queue and no timer: each event that may have made records sendable calls this.
 */
export function checkLocalUpload(reason: UploadReason) {
  if (reason === 'launch') dropForgottenMedia()
  setTimeout(
    () => scan(reason).catch((failure) => error(asFailure(failure).errMsg)),
    reason === 'launch' ? 1000 : 300,
  )
}

// On whatever page the user is by then.
onNetworkChange((network) => {
  if (network.isConnected) checkLocalUpload('check')
})

async function scan(reason: UploadReason) {
  if (reason === 'launch') settleInterrupted()
  for (const record of LocalListStore.list.filter(isSendable)) void sendRecord(record)
  await confirmSubmissions()
}

/** What the last run of the app left in the middle. */
function settleInterrupted() {
  for (const record of LocalListStore.list.filter(isIdle)) {
    const { id, status, file_path } = record
    if (['waiting', 'create_pending', 'failed', 'recording'].includes(status)) continue
    const isCutOff = status === 'download' && !file_path
    patchRecord(id, isCutOff ? { status: 'error', process: 0 } : { status: 'waiting' })
  }
}

/** Whether nothing is happening to the record, whatever its status says. */
export function isIdle(record: RecordingItem): boolean {
  const { id } = record
  const isMoving = uploadingRecordIds.has(id) || isDownloadActive(id)
  const isAtWork = isMoving || savingRecordIds.has(id) || isConverting(record)
  return !isAtWork && !isLiveRecord(record) && !isGrowing(record.origin_path)
}

/** A recording that was left open is completed first. */
function isSendable(record: RecordingItem): boolean {
  const others = ['create_pending', 'failed', 'download', 'recording']
  return isIdle(record) && !others.includes(record.status)
}

export async function sendRecord(record: RecordingItem, isWanted = false) {
  if (!record.file_path) {
    // Only its user can get the media of a link again.
    if (record.network_platform) return
    await convertRecordAudio(record)
  }
  if (record.file_path) await handleUpload(record.id, isWanted)
  // Converted, and then not sent, as when it belongs to somebody else.
  const isLeft = record.status === 'transformation' && isIdle(record)
  if (isLeft) patchRecord(record.id, { status: 'waiting' })
}

/**
 * Uploads a record and has the service make one of it, in the space where the upload began. Never
 * rejects: the record says how it went, and the user is told. `isWanted`: they have asked for this very
 * record.
 */
export async function handleUpload(id: number | string, isWanted = false) {
  const record = findLocalRecord(id)
  if (!record || record.status === 'failed') return
  const send = async (context: WorkspaceContext) => {
    if (!isWanted && !followsUser(record, context)) return
    await checkTeamAccess(context, operationFor(record), record.duration)
    const isUploaded =
      moveRecord(record, context) && (await uploadRecordFiles(record, context, isWanted))
    if (!isUploaded) throw new Error('the files are not at the service')
    await findLanguage(record)
    if (isInList(record)) await submitUploadTask(record, context, isWanted)
  }
  await runAlone(record, send, isWanted)
}

/** It may have been recorded before the phone knew any language. */
async function findLanguage({ id, source, lang }: RecordingItem) {
  if (source !== 'recording' || lang) return
  if (!audioLanguages.value.length) await fetchAudioLanguages()
  patchRecord(id, { lang: usualRecognitionLanguage() })
}

/** Asks the service once more for a record whose answer was lost, unless it turns up by then. */
export async function submitAgain(record: RecordingItem) {
  await confirmSubmissions()
  if (!isInList(record) || record.status !== 'create_pending') return
  if (isStranded(record)) {
    // Here the service has none of its files.
    patchRecord(record.id, { status: 'waiting', public_id: '' })
    await handleUpload(record.id, true)
  } else if (mayBeSentAgain(record)) {
    await runAlone(
      record,
      async () => submitUploadTask(record, claimRecordWorkspace(record), true),
      true,
    )
    // The files may have gone with the record that the service had.
    if (findLocalRecord(record.id)?.status === 'waiting') await handleUpload(record.id, true)
  } else {
    reportTeamAccessError(new WorkspaceAccessError('uncertain'))
  }
}

async function runAlone(
  record: RecordingItem,
  work: (context: WorkspaceContext) => Promise<void>,
  isWanted: boolean,
) {
  const { id } = record
  // Who knows that it failed hears no more of each try in the background.
  const isKnown = record.status === 'error' && !isWanted
  const isPossible = isWorkspaceSettled() && isConnected() && hasLoginToken()
  if (!isPossible || uploadingRecordIds.has(id)) return
  uploadingRecordIds.add(id)
  const context = captureWorkspaceContext()
  await work(context).catch(async (reason: unknown) => {
    const isLoginOver = isWanted && isLoginDoubtful() && (await hasLoginEnded())
    noteFailure(record, context, reason, isKnown || isLoginOver)
    if (isLoginOver) openLogin('/pages/index/index')
  })
  uploadingRecordIds.delete(id)
  clearUploadProgress(id)
  // The user has gone to another space, and what could not be sent follows them.
  if (!isSameWorkspace(context)) checkLocalUpload('check')
}

function noteFailure(
  record: RecordingItem,
  context: WorkspaceContext,
  reason: unknown,
  isKnown: boolean,
) {
  if (!isInList(record)) return
  logUploadError(record.id, asFailure(reason).errMsg)
  const hasLeft = !isSameWorkspace(context)
  if (record.status !== 'create_pending') {
    patchRecord(record.id, { status: hasLeft ? 'waiting' : 'error', process: 0 })
  }
  if (hasLeft || isKnown) return
  if (reason instanceof WorkspaceAccessError) reportTeamAccessError(reason)
  else showAppToast({ title: translate('store.list.submitFailed') })
}
