import { FileManager, PathGenerator } from '@/common/fileManager'
import { isWorkspaceContextCurrent } from '@/common/team/workspaceContext'
import { cancelUpload, uploadFiles } from '@/common/transfer/uploadTosManager'
import type { LiveSentence } from '@/common/types/liveTranscript'
import { asFailure } from '@/platform/failure'
import { fileSize } from '@/platform/files/files'
import { isConnected } from '@/platform/plugins/ts-networkInfo'
import { findLocalRecord, patchRecord } from '../localRecords/localList'
import { waitAtEnd } from './endPatience'
import { overviewEnabled } from './recordingConfig'
import { logRecordingEvent } from './recordingLog'
import { recordingWorkspace } from './recordingSession'
import { currentRecording, overviewSignal, type Recording } from './recordingState'
import { setTrackedTimeout } from './trackedTimers'

/** In ms; the upload queue sends what takes longer. */
const uploadPatience = 15000
const translationPatience = 2000
const translationStep = 100
/** Words that are further behind are not on their way: the connection only seems to be open. */
const longestDelay = 3000
/** So much of the sentence that is being spoken is lost with the app. */
const writingPeriod = 2000

/** The name holds the record's id, and the first words may come before the record. */
export function nameTranscriptFile(recording: Recording) {
  const { transcriptFilePath, recordId } = recording
  if (transcriptFilePath || !recordId) return
  recording.transcriptFilePath = PathGenerator.getTranscriptionFilePath(`session_${recordId}`)
}

/** Its translation may still come, the file's name, or room on the disk. */
export function writeLater(sentence: LiveSentence, { transcriptFile }: Recording) {
  transcriptFile.missing.set(sentence.begin_time, sentence)
}

/** The app may be gone before the sentence has its translation: it is written again then. */
export function writeUntranslated(sentence: LiveSentence, recording: Recording) {
  void appendTranscriptSentence(sentence, recording)
  writeLater(sentence, recording)
}

/** Writes the sentences as they are, by default all. */
export async function writeDelayedSentences(
  recording: Recording,
  sentences: Iterable<LiveSentence> = recording.transcriptFile.missing.values(),
) {
  const { missing } = recording.transcriptFile
  const due = [...sentences].flatMap(({ begin_time }) => missing.get(begin_time) ?? [])
  await Promise.all(due.map((sentence) => appendTranscriptSentence(sentence, recording)))
}

/** Also the sentence that is being spoken is on the disk, but for its last words. */
export function writeSentenceInProgress(recording: Recording) {
  const { transcriptFile: file } = recording
  file.nextWrite ||= setTrackedTimeout(() => {
    file.nextWrite = 0
    const { partialSentence: sentence, stage, transcriptFilePath } = recording
    // The end writes it by itself, and uploads a file that has grown once more.
    if (!sentence || !transcriptFilePath || stage !== 'running') return
    void appendTranscriptSentence(sentence, recording)
  }, writingPeriod)
}

/** The service has heard it anew, with another begin: what the file has of it counts no more. */
export function takeBackSentence(sentence: LiveSentence, recording: Recording) {
  const { written } = recording.transcriptFile
  if (written.delete(sentence)) void write({ ...sentence, text: '', words: [] }, recording)
}

/** Resolves when the sentence is on the disk. Never fails: the recording goes on without it. */
export async function appendTranscriptSentence(sentence: LiveSentence, recording: Recording) {
  const { transcriptFilePath, transcriptFile } = recording
  if (!transcriptFilePath) {
    writeLater(sentence, recording)
    return
  }
  transcriptFile.missing.delete(sentence.begin_time)
  if (sentence.words.length) await write(sentence, recording)
}

async function write(sentence: LiveSentence, recording: Recording) {
  const { transcriptFilePath: path, transcriptFile: file, recordId } = recording
  // As it is now: a later result may change the sentence while the disk is busy. It is written again
  // then, and of the same sentence the last one counts.
  const text = `${fileTextOf(sentence)},`
  if (text === file.written.get(sentence)) return
  file.written.set(sentence, text)
  const add = async () => {
    // An older recording may have had the same id: the first sentence replaces its file.
    await (file.isCreated ? FileManager.appendText : FileManager.writeText)(path, text, 'utf-8')
    if (!file.isCreated) logRecordingEvent('TRANSCRIPTION_WRITE', path)
    file.isCreated = true
    // Pictures may still be on their way: the upload queue sends the transcript once more.
    const isLate = findLocalRecord(recordId)?.transcription_file_path_oss_key
    if (isLate) patchRecord(recordId, { transcription_file_path_oss_key: '' })
  }
  file.writing = file.writing.then(add).catch((reason) => {
    logRecordingEvent('WEBSOCKET_ERROR', asFailure(reason).errMsg)
    file.written.delete(sentence)
    if (sentence.sentence_end) writeLater(sentence, recording)
  })
  await file.writing
}

/** People wait for the upload: it has each sentence once, as it is by now. */
async function dropOldVersions({ transcriptFilePath: path, transcriptFile: file }: Recording) {
  const rewrite = async () => {
    const text = await FileManager.readText(path)
    const versions: LiveSentence[] = JSON.parse(`[${text.slice(0, -1)}]`)
    const latest = new Map(versions.map((sentence) => [sentence.begin_time, sentence]))
    const said = [...latest.values()].filter(({ words }) => words.length)
    const texts = said.map((sentence) => `${JSON.stringify(sentence)},`)
    await FileManager.writeText(path, texts.join(''), 'utf-8')
  }
  file.writing = file.writing
    .then(rewrite)
    .catch((reason) => logRecordingEvent('WEBSOCKET_ERROR', asFailure(reason).errMsg))
  await file.writing
}

/** The service tells the sentences of a file apart by the order of their fields. */
function fileTextOf(sentence: LiveSentence) {
  const { begin_time, sentence_end, text, words, end_time, text_type, translation_text } = sentence
  return JSON.stringify({
    begin_time,
    sentence_end,
    text,
    words,
    end_time,
    text_type,
    translation_text,
  })
}

/** Uploads what was said, and tells the record. */
export async function finishTranscript(recording = currentRecording.value) {
  await waitForLastTranslation(recording)
  updateTranscriptionFileInfo(await uploadTranscript(recording), recording)
}

/**
 * The file has all that was said so far, whether it is finished and translated or not, and the record
 * names it.
 */
export async function writeWhatWasSaid(recording: Recording) {
  const last = lastTranscriptSentence(recording)
  if (last && !last.sentence_end) {
    const end = last.end_time ?? last.words.at(-1)?.end_time ?? 0
    const rest = recording.recordTime * 1000 - end
    // Of what was said without a connection, the service has yet to find the words.
    if (recording.wsManager?.isConnected() && rest > 0 && rest < longestDelay) {
      last.end_time = end + rest
    }
    logRecordingEvent('RECORDING_END_TAIL', last.text)
    writeLater(last, recording)
  }
  if (last) nameTranscriptFile(recording)
  await writeDelayedSentences(recording)
  await recording.transcriptFile.writing
  patchRecord(recording.recordId, { transcription_file_path: recording.transcriptFilePath })
}

/** The one in progress, unless nothing of it is heard yet. */
function lastTranscriptSentence(recording: Recording): LiveSentence | undefined {
  const { partialSentence, liveSentences } = recording
  if (partialSentence?.words.length) return partialSentence
  return liveSentences.findLast(({ words }) => words.length)
}

/** It is spoken, and the recording has ended: its translation is a moment behind. */
async function waitForLastTranslation(recording: Recording) {
  const last = lastTranscriptSentence(recording)
  if (!recording.translationLanguage || !last || last.translation_text) return
  writeUntranslated(last, recording)
  const about = `begin=${last.begin_time}`
  logRecordingEvent('ASR_TRANSLATE_END_WAIT_START', `${about} timeoutMs=2000 stepMs=100`)
  for (let waited = 0; waited < translationPatience; waited += translationStep) {
    await waitAtEnd(translationStep)
    if (!last.translation_text) continue
    logRecordingEvent('ASR_TRANSLATE_END_WAIT_DONE', about)
    return
  }
  logRecordingEvent('ASR_TRANSLATE_END_WAIT_TIMEOUT', about)
}

/** Answers the key of the file; "" when the upload queue has to send it later. */
async function uploadTranscript(recording: Recording): Promise<string> {
  await writeWhatWasSaid(recording)
  const { recordId, recordName, transcriptFilePath: filePath, transcriptFile } = recording
  if (transcriptFile.isCreated) await dropOldVersions(recording)
  const size = fileSize(filePath)
  if (size <= 0 || !isConnected()) return ''
  const workspace = recordingWorkspace()
  const file = {
    filePath,
    name: recordName,
    // The upload queue knows it by the same id, and takes over what still runs.
    id: `${recordId}_trans`,
    type: 'transcription',
  }
  const upload = uploadFiles([file], { authToken: workspace.token, authServer: workspace.server })
  const results = await Promise.race([upload, waitAtEnd(uploadPatience)])
  if (!results) logRecordingEvent('TRANSCRIPTION_UPLOAD', '上传超时')
  const key = (isWorkspaceContextCurrent(workspace) && results?.[0]?.key) || ''
  // The last words of a recording may be recognised only now.
  await writeWhatWasSaid(recording)
  if (fileSize(filePath) === size) return key
  cancelUpload(file.id)
  return key && uploadTranscript(recording)
}

/** @param key Of the uploaded transcript; "" when there is none. */
function updateTranscriptionFileInfo(key: string, recording: Recording) {
  const { recordId, recordTime, recorderManager, transcriptFilePath } = recording
  if (recordId <= 0) {
    logRecordingEvent('UPDATE_RECORD_SKIP', '无记录')
    return
  }
  const m4aPath = recorderManager?.getRecordingM4aFilePath()
  const record = patchRecord(recordId, {
    duration: recordTime,
    status: 'waiting',
    transcription_file_path: transcriptFilePath,
    transcription_file_path_oss_key: key,
    // Without a compressed file, the upload queue makes one from the sound as recorded.
    ...(m4aPath && { file_path: m4aPath }),
  })
  if (!record) logRecordingEvent('UPDATE_RECORD_ERROR', '记录不存在')
  if (!key) {
    logRecordingEvent('RECORDING_END_NO_TRANSCRIPTION')
  } else if (overviewEnabled.value) {
    logRecordingEvent('RECORDING_END_HAS_OSS_KEY', key)
    recording.overviewOssKey = key
    overviewSignal.value++
  } else {
    logRecordingEvent('RECORDING_END_OVERVIEW_SKIP')
  }
}
