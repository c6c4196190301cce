import { workspaceScopeKey } from '@/common/team/workspaceContext'
import { logFor } from '@/platform/log'
import { createLocalRecord, updateRecord, type RecordPatch } from '../listStore'
import { recordingNameAt } from '../localRecords/openRecordings'
import { recordingWorkspace } from './recordingSession'
import {
  attachPoints,
  liveMarks,
  logRecordingEvent,
  recognitionLanguage,
  recorderManager,
  recordId,
  recordName,
  recordTime,
  sessionId,
  translationLanguage,
  userNotes,
} from './recordingState'

const { error } = logFor('store/recording/recordingRecord')

let creation: Promise<void> | undefined

/** The recording stands in the list from its first sound on: what happens later, it is known there. */
export function createRecordingRecord(): Promise<void> {
  creation ??= create().finally(() => (creation = undefined))
  return creation
}

async function create() {
  const time = Date.now()
  // The user may have typed a title while the recording was being started.
  recordName.value ||= recordingNameAt(time)
  try {
    const record = await createLocalRecord({
      name: recordName.value,
      time: String(time),
      status: 'recording',
      list_status: 'processing',
      source: 'recording',
      origin_path: recorderManager.value?.getRecordingFilePath() ?? '',
      recording_session_id: sessionId.value,
      creation_scope: workspaceScopeKey(recordingWorkspace()),
      lang: recognitionLanguage.value,
      trans_lang: translationLanguage.value,
      // Whoever is quick, or had a record that could not be made, has some already.
      marks: liveMarks.value,
      attach: attachPoints.value,
      user_notes: userNotes.value,
    })
    recordId.value = record.id
    logRecordingEvent('CREATE_RECORD_OK', String(record.id))
  } catch (failure) {
    error('[FATAL]', failure)
    logRecordingEvent('CREATE_RECORD_ERROR', `[FATAL] ${String(failure)}`)
  }
}

/** Tells the record of the running recording, if there is one. */
export async function updateRecordingRecord(patch: RecordPatch) {
  if (!recordId.value) return
  await updateRecord(recordId.value, patch).catch((failure: unknown) => {
    error('录音记录更新失败:', failure)
    logRecordingEvent('UPDATE_RECORD_ERROR', String(failure))
  })
}

/**
 * From here on the recording is safe: the list has its sound and its length, and the next upload
 * takes it along. A record that is missing is made now.
 */
export async function storeRecordedSound() {
  if (!recordId.value) await createRecordingRecord()
  const recorder = recorderManager.value
  const m4a = recorder?.getRecordingM4aFilePath()
  await updateRecordingRecord({
    status: 'waiting',
    duration: recordTime.value,
    origin_path: recorder?.getRecordingFilePath() || null,
    // Without it, the upload makes a small file of the recorded one.
    file_path: m4a || null,
  })
  logRecordingEvent('SAFETY_PERSIST_OK', `duration=${recordTime.value}`)
}
