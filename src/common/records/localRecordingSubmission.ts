import { logFor } from '@/platform/log'
import { jsonString } from '../json'
import { fileExtension } from '../paths'
import { apiRequest, type ApiResponse } from '../request'
import { assertSameAccount, type WorkspaceContext } from '../team/workspaceContext'
import type { RecordingItem } from '../types/recording'
import { readAudioIdRef } from '../types/records'

const { log } = logFor('common/localRecordingSubmission', '[LocalUpload]')

type UploadTask = ReturnType<typeof buildUploadTaskBody>

/** What the service is told of a record whose files it has. */
export function buildUploadTaskBody(record: RecordingItem) {
  const { source = 'APP', recording_session_id, folder_public_id = '' } = record
  return {
    oss_key: record.file_path_oss_key,
    duration: record.duration,
    file_size: Math.max(1, record.size),
    format: fileExtension(record.file_path),
    lang: record.lang || 'zh,en',
    source,
    filename: record.name,
    transcript_oss_key: record.transcription_file_path_oss_key,
    marks: record.marks,
    attach: record.attach
      .filter(({ oss_key }) => oss_key)
      .map(({ oss_key, time_point }) => ({ oss_key, time_point })),
    ai_notes: record.ai_notes,
    user_notes: record.user_notes,
    translation_language: record.trans_lang ?? '',
    recording_session_id: recording_session_id || undefined,
    folder_public_id: folder_public_id.startsWith('fld_') ? folder_public_id : undefined,
    network_task_id: source === 'network' ? (record.network_task_id ?? 0) : undefined,
  }
}

/**
 * Asks the service to make a record in the space of the context. Its recording session may have ended
 * since: then it is asked once more, without the session. Throws only when another user is there, and
 * then nothing was sent, or refused.
 */
export async function submitLocalRecording(
  task: UploadTask,
  onSessionMissing: () => void,
  context: WorkspaceContext,
): Promise<ApiResponse> {
  const answer = await send(task, context)
  const isSessionMissing =
    answer.code === 404 && errorCodeOf(answer) === 'RECORDING_SESSION_NOT_FOUND'
  const hasSession = task.source === 'recording' && task.recording_session_id
  if (context.teamId || !isSessionMissing || !hasSession) return answer
  onSessionMissing()
  return send({ ...task, recording_session_id: undefined }, context)
}

async function send(data: UploadTask, context: WorkspaceContext) {
  assertSameAccount(context)
  const header = { Authorization: context.token && `Bearer ${context.token}` }
  const answer = await apiRequest({ url: 'api/upload-v2', method: 'POST', data, header })
  log('upload-v2', answer.code, errorCodeOf(answer), Boolean(data.recording_session_id))
  return answer
}

/** "uncertain": the service may have made the record, or may not. Only "refused" says that it hasn't. */
export type SubmissionOutcome = 'created' | 'uncertain' | 'refused' | 'no sound' | 'no file'

export function outcomeOf(answer: ApiResponse): SubmissionOutcome {
  const { code, message, data } = answer
  if (code === 200) return readAudioIdRef(data).public_id ? 'created' : 'uncertain'
  if (code < 400 || code === 408) return 'uncertain'
  const words = `${message} ${jsonString(data, 'error') ?? ''}`
  if (['文件中不包含音频流', '找不到音訊串流'].some((text) => words.includes(text)))
    return 'no sound'
  if (code >= 500) return 'uncertain'
  return errorCodeOf(answer) === 'FILE_NOT_FOUND' ? 'no file' : 'refused'
}

function errorCodeOf({ data }: ApiResponse): string {
  return jsonString(data, 'error_code') ?? ''
}
