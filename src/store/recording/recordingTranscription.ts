import { FileManager, PathGenerator } from '@/common/fileManager'
import { isWorkspaceContextCurrent } from '@/common/team/workspaceContext'
import { uploadFiles } from '@/common/transfer/uploadTosManager'
import type { LiveSentence } from '@/common/types/liveTranscript'
import { asFailure } from '@/platform/failure'
import { isConnected } from '@/platform/plugins/ts-networkInfo'
import { sleep } from '@/platform/sleep'
import { hideLoading } from '@/platform/surfaces/loading'
import { patchRecord } from '../localRecords/localList'
import { overviewEnabled } from './recordingConfig'
import { recordingWorkspace } from './recordingSession'
import {
  liveSentences,
  logRecordingEvent,
  overviewOssKey,
  overviewSignal,
  partialSentence,
  recorderManager,
  recordId,
  recordName,
  recordTime,
  setRecordingStatus,
  transcriptFilePath,
  translationLanguage,
} from './recordingState'

/** In ms; the upload queue sends what takes longer. */
const uploadPatience = 15000
const translationPatience = 2000
const translationStep = 100

/** Finished sentences that are not in the file yet, by begin time: most wait for their translation. */
const delayed = new Map<number, LiveSentence>()
let isFileCreated = false
/** What was written last. */
let lastText = ''
/** Each write waits for the one before. */
let writing = Promise.resolve()

/** Nothing of the next transcript is written yet. */
export function resetTranscriptFileState() {
  delayed.clear()
  isFileCreated = false
  lastText = ''
}

/** The name holds the record's id, and the first words may come before the record. */
export function nameTranscriptFile() {
  if (transcriptFilePath.value || !recordId.value) return
  transcriptFilePath.value = PathGenerator.getTranscriptionFilePath(`session_${recordId.value}`)
}

/** Its translation may still come, or the file's name. */
export function writeLater(sentence: LiveSentence) {
  delayed.set(sentence.begin_time, sentence)
}

/** Writes the sentences as they are, by default all. */
export async function writeDelayedSentences(sentences: Iterable<LiveSentence> = delayed.values()) {
  const due = [...sentences].filter((sentence) => delayed.has(sentence.begin_time))
  await Promise.all(due.map(appendTranscriptSentence))
}

/** Resolves when the sentence is on the disk. Never fails: the recording goes on without it. */
export async function appendTranscriptSentence(sentence: LiveSentence) {
  const path = transcriptFilePath.value
  if (!path) {
    writeLater(sentence)
    return
  }
  delayed.delete(sentence.begin_time)
  if (!sentence.words.length) return
  // As it is now: a later result may change the sentence while the disk is busy. It is written again
  // then, and of the same sentence the last one counts.
  const text = `${fileTextOf(sentence)},`
  if (text === lastText) return
  lastText = text
  // An older recording may have had the same id: the first sentence replaces its file.
  const write = isFileCreated ? FileManager.appendText : FileManager.writeText
  if (!isFileCreated) logRecordingEvent('TRANSCRIPTION_WRITE', path)
  isFileCreated = true
  writing = writing
    .then(async () => void (await write(path, text, 'utf-8')))
    .catch((reason) => logRecordingEvent('WEBSOCKET_ERROR', asFailure(reason).errMsg))
  await writing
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

/** Writes what is still missing, uploads the transcript and tells the record. */
export async function finishTranscript() {
  await waitForLastTranslation()
  const last = lastTranscriptSentence()
  if (last && !last.sentence_end) {
    const end = last.end_time ?? last.words.at(-1)?.end_time ?? 0
    last.end_time = Math.max(end, recordTime.value * 1000)
    logRecordingEvent('RECORDING_END_TAIL', last.text)
    writeLater(last)
  }
  if (last) nameTranscriptFile()
  await writeDelayedSentences()
  updateTranscriptionFileInfo(await uploadTranscript())
}

/** The one in progress, unless nothing of it is heard yet. */
export function lastTranscriptSentence(): LiveSentence | undefined {
  const partial = partialSentence.value
  if (partial?.words.length) return partial
  return liveSentences.value.findLast(({ words }) => words.length)
}

/** It is spoken, and the recording has ended: its translation is a moment behind. */
export async function waitForLastTranslation() {
  const last = lastTranscriptSentence()
  if (!translationLanguage.value || !last || last.translation_text) return
  const about = `begin=${last.begin_time}`
  logRecordingEvent('ASR_TRANSLATE_END_WAIT_START', `${about} timeoutMs=2000 stepMs=100`)
  for (let waited = 0; waited < translationPatience; waited += translationStep) {
    await sleep(translationStep)
    if (!last.translation_text) continue
    logRecordingEvent('ASR_TRANSLATE_END_WAIT_DONE', about)
    return
  }
  logRecordingEvent('ASR_TRANSLATE_END_WAIT_TIMEOUT', about)
}

/** Answers the key of the file; "" when the upload queue has to send it later. */
async function uploadTranscript(): Promise<string> {
  const filePath = transcriptFilePath.value
  if (!filePath || !isConnected() || !FileManager.fileExistsSync(filePath)) return ''
  await writing
  const uploadedText = lastText
  const workspace = recordingWorkspace()
  const file = {
    filePath,
    name: recordName.value,
    // The upload queue knows it by the same id, and takes over what still runs.
    id: `${recordId.value}_trans`,
    type: 'transcription',
  }
  const upload = uploadFiles([file], { authToken: workspace.token, authServer: workspace.server })
  const results = await Promise.race([upload, sleep(uploadPatience)])
  if (!results) logRecordingEvent('TRANSCRIPTION_UPLOAD', '上传超时')
  const key = (isWorkspaceContextCurrent(workspace) && results?.[0]?.key) || ''
  // The last words of a recording may be recognised only now.
  return key && lastText !== uploadedText ? uploadTranscript() : key
}

/** @param key Of the uploaded transcript; "" when there is none. */
export function updateTranscriptionFileInfo(key: string) {
  if (recordId.value <= 0) {
    logRecordingEvent('UPDATE_RECORD_SKIP', '无记录')
    setRecordingStatus('idle', 'transcription:noRecord')
    hideLoading()
    return
  }
  const m4aPath = recorderManager.value?.getRecordingM4aFilePath()
  const record = patchRecord(recordId.value, {
    duration: recordTime.value,
    status: 'waiting',
    transcription_file_path: transcriptFilePath.value,
    transcription_file_path_oss_key: key,
    // Without a compressed file, the upload queue makes one from the sound as recorded.
    ...(m4aPath && { file_path: m4aPath }),
  })
  if (!record) logRecordingEvent('UPDATE_RECORD_ERROR', '记录不存在')
  if (!key) {
    logRecordingEvent('RECORDING_END_NO_TRANSCRIPTION')
  } else if (overviewEnabled.value) {
    logRecordingEvent('RECORDING_END_HAS_OSS_KEY', key)
    overviewOssKey.value = key
    overviewSignal.value++
  } else {
    logRecordingEvent('RECORDING_END_OVERVIEW_SKIP')
  }
}
