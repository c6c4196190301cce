import { isJsonObject } from '@/common/json'
import { readAsrMessage, type AsrMessage, type LiveSentence } from '@/common/types/liveTranscript'
import { patchRecord } from '../localRecords/localList'
import {
  liveSentences,
  logRecordingEvent,
  partialSentence,
  recorderManager,
  recordId,
  recordingStatus,
  recordTime,
  resendDurationOnConnect,
  sessionId,
  setTrackedTimeout,
  transcriptFilePath,
  translationLanguage,
  wsManager,
} from './recordingState'
import {
  appendTranscriptSentence,
  nameTranscriptFile,
  writeDelayedSentences,
  writeLater,
} from './recordingTranscription'

const maxSentences = 300
const maxEarlyTranslations = 32
/** In ms. The service takes the length of a recording only once it has settled. */
const settlingTime = 600

interface EarlyTranslation {
  text: string
  isFinal: boolean
}

/** Translations of sentences that are not finished, by begin time. */
const earlyTranslations = new Map<number, EarlyTranslation>()

/** For a recording that begins or has ended. */
export function resetLiveTranscript() {
  partialSentence.value = null
  earlyTranslations.clear()
}

/** No translation outlives its connection or its language: what still waits for one does so in vain. */
export function clearEarlyTranslations() {
  earlyTranslations.clear()
  void writeDelayedSentences()
}

/** Another connection begins with a sentence of its own: the one in progress stays as it is. */
export function endSentenceInProgress() {
  const sentence = partialSentence.value
  if (sentence?.text) {
    sentence.sentence_end = true
    writeLater(sentence)
    finishSentence(sentence)
  }
  clearEarlyTranslations()
}

/** Undefined when the frame holds no message. */
export function parseTranscriptionMessage(text: string): AsrMessage | undefined {
  try {
    const message: unknown = JSON.parse(text)
    return isJsonObject(message) ? readAsrMessage(message) : undefined
  } catch {
    return undefined
  }
}

export function handleTranscriptionMessage(message: AsrMessage, reply: (text: string) => void) {
  const { type, session_id } = message
  if (type === 'result') {
    applyResultMessage(message)
    return
  }
  logRecordingEvent('WEBSOCKET_MESSAGE', JSON.stringify(message))
  if (type === 'session_created') confirmSession(session_id, reply)
  if (type === 'reconnect_success') tellDuration(reply)
  if (type === 'pong') wsManager.value?.markPongReceived()
  if (type === 'disconnect') {
    const { value } = recordingStatus
    const isLive = value === 'recording' || value === 'paused'
    if (isLive) reply(JSON.stringify({ type: 'reconnect', session_id: sessionId.value }))
    else logRecordingEvent('WEBSOCKET_DISCONNECT_SKIP', value)
  }
}

function confirmSession(id: string | undefined, reply: (text: string) => void) {
  if (!id || id !== sessionId.value) {
    logRecordingEvent('SESSION_CREATED_MISMATCH', `${id} / ${sessionId.value}`)
    wsManager.value?.disconnect()
    return
  }
  logRecordingEvent('SESSION_CREATED', id)
  nameTranscriptFile()
  setTrackedTimeout(() => {
    // The recording has ended, and its record is complete.
    if (sessionId.value !== id) return
    if (resendDurationOnConnect.value) tellDuration(reply)
    resendDurationOnConnect.value = false
    nameTranscriptFile()
    patchRecord(recordId.value, { transcription_file_path: transcriptFilePath.value })
  }, settlingTime)
}

function tellDuration(reply: (text: string) => void) {
  reply(JSON.stringify({ type: 'duration', duration_ms: soundPosition() }))
}

/**
 * How much of the recording went by before the sound that the service gets next, in ms. That is all of
 * it, unless a weak network holds some back.
 */
export function soundPosition(): number {
  return recorderManager.value?.getStreamPosition() ?? recordTime.value * 1000
}

export function applyResultMessage({ data }: AsrMessage) {
  if (data?.text_type === 'translate') mergeTranslationResult(data)
  else if (data) mergeRecognitionResult(data)
}

/** A result replaces what was known of the sentence that begins at the same time. */
function mergeRecognitionResult(data: LiveSentence) {
  const { begin_time, sentence_end: isFinal, words } = data
  if (!data.text || (isFinal && !words.length)) {
    logRecordingEvent('WEBSOCKET_MESSAGE_ERROR', JSON.stringify(data))
    return
  }
  recorderManager.value?.noteRecognisedUntil(words.at(-1)?.end_time ?? begin_time)

  const finished = findFinishedSentence(begin_time)
  const sentence = finished ?? sentenceInProgress()
  const early = earlyTranslations.get(begin_time)
  const known = sentence.begin_time === begin_time ? sentence.translation_text : ''
  Object.assign(sentence, data, { translation_text: early?.text ?? known })
  if (!isFinal) return

  if (translationLanguage.value && !early?.isFinal) writeLater(sentence)
  else void appendTranscriptSentence(sentence)
  if (early?.isFinal) earlyTranslations.delete(begin_time)
  if (!finished) finishSentence(sentence)
}

function mergeTranslationResult({ begin_time, text, sentence_end: isFinal }: LiveSentence) {
  if (!text || !translationLanguage.value) return
  const partial = partialSentence.value
  const isPartial = partial?.text && partial.begin_time === begin_time
  const sentence = findFinishedSentence(begin_time) ?? (isPartial ? partial : undefined)
  if (sentence) sentence.translation_text = text
  if (isFinal && sentence?.sentence_end && sentence.words.length) {
    earlyTranslations.delete(begin_time)
    void appendTranscriptSentence(sentence)
  } else {
    rememberEarlyTranslation(begin_time, { text, isFinal })
  }
}

function rememberEarlyTranslation(beginTime: number, translation: EarlyTranslation) {
  const [oldest] = earlyTranslations.keys()
  const isFull = earlyTranslations.size >= maxEarlyTranslations
  if (isFull && oldest !== undefined && !earlyTranslations.has(beginTime)) {
    earlyTranslations.delete(oldest)
  }
  earlyTranslations.set(beginTime, translation)
}

/** The latest one, since corrections concern what was said just now. */
function findFinishedSentence(beginTime: number): LiveSentence | undefined {
  return liveSentences.value.findLast(({ begin_time, text }) => begin_time === beginTime && text)
}

function sentenceInProgress(): LiveSentence {
  partialSentence.value ??= newLiveSentence()
  return partialSentence.value
}

/** The list keeps the latest sentences; the transcript's file has them all. */
function finishSentence(sentence: LiveSentence) {
  liveSentences.value.push(sentence)
  partialSentence.value = newLiveSentence()
  const excess = liveSentences.value.length - (maxSentences - 1)
  if (excess > 0) void writeDelayedSentences(liveSentences.value.splice(0, excess))
}

function newLiveSentence(): LiveSentence {
  return {
    begin_time: 0,
    sentence_end: false,
    text: '',
    words: [],
    text_type: '',
    translation_text: '',
  }
}
