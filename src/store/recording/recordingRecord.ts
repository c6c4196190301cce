import { workspaceScopeKey } from '@/common/team/workspaceContext'
import { logFor } from '@/platform/log'
import { createLocalRecord, savingRecordIds, updateRecord, type RecordPatch } from '../listStore'
import { recordingNameAt } from '../localRecords/openRecordings'
import { logRecordingEvent } from './recordingLog'
import { recordingWorkspace } from './recordingSession'
import { currentRecording, type Recording } from './recordingState'

const { error } = logFor('store/recording/recordingRecord')

let creation: Promise<void> | undefined

/** The recording stands in the list from its first sound on: what happens later, it is known there. */
export function createRecordingRecord(recording = currentRecording.value): Promise<void> {
  creation ??= create(recording).finally(() => (creation = undefined))
  return creation
}

async function create(recording: Recording) {
  const time = Date.now()
  // The user may have typed a title while the recording was being started.
  recording.recordName ||= recordingNameAt(time)
  try {
    const record = await createLocalRecord({
      name: recording.recordName,
      time: String(time),
      status: 'recording',
      list_status: 'processing',
      source: 'recording',
      origin_path: recording.recorderManager?.getRecordingFilePath() ?? '',
      recording_session_id: recording.sessionId,
      creation_scope: workspaceScopeKey(recordingWorkspace()),
      lang: recording.recognitionLanguage,
      trans_lang: recording.translationLanguage,
      // Whoever is quick, or had a record that could not be made, has some already.
      marks: recording.liveMarks,
      attach: recording.attachPoints,
      user_notes: recording.userNotes,
    })
    recording.recordId = record.id
    logRecordingEvent('CREATE_RECORD_OK', String(record.id))
  } catch (failure) {
    error('[FATAL]', failure)
    logRecordingEvent('CREATE_RECORD_ERROR', `[FATAL] ${String(failure)}`)
  }
}

/** Tells the record of the recording, if there is one. */
export async function updateRecordingRecord(
  patch: RecordPatch,
  { recordId } = currentRecording.value,
) {
  if (!recordId) return
  await updateRecord(recordId, patch).catch((failure: unknown) => {
    error('录音记录更新失败:', failure)
    logRecordingEvent('UPDATE_RECORD_ERROR', String(failure))
  })
}

/**
 * From here on the recording is safe: the list has its sound and its length. The upload queue takes it
 * along once it has the rest. A record that is missing is made now.
 */
export async function storeRecordedSound(recording: Recording) {
  if (!recording.recordId) await createRecordingRecord(recording)
  savingRecordIds.add(recording.recordId)
  const { recorderManager: recorder, recordTime } = recording
  const m4a = recorder?.getRecordingM4aFilePath()
  await updateRecordingRecord(
    {
      status: 'waiting',
      duration: recordTime,
      origin_path: recorder?.getRecordingFilePath() || null,
      // Without it, the upload makes a small file of the recorded one.
      file_path: m4a || null,
    },
    recording,
  )
  logRecordingEvent('SAFETY_PERSIST_OK', `duration=${recordTime}`)
}
