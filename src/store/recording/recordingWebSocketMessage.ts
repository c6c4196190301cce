/*
 * Takes the frames of the live transcription connection and turns them into changes of a
 * recording. Text is parsed first, then sorted by type: results go to one of two merge functions,
 * the other types steer the session. A sentence grows in partialSentence until a final result
 * moves it to liveSentences, and its translation may come before or after that. The two are
 * matched by begin_time, with earlyTranslations holding a translation until a finished sentence
 * can take it.
 */
import { isJsonObject, parseJson } from '@/common/json'
import { readAsrMessage, type AsrMessage, type LiveSentence } from '@/common/types/liveTranscript'
import { patchRecord } from '../localRecords/localList'
import { logRecordingEvent } from './recordingLog'
import { currentRecording, recordingStatus, type Recording } from './recordingState'
import {
  appendTranscriptSentence,
  nameTranscriptFile,
  takeBackSentence,
  writeDelayedSentences,
  writeLater,
  writeSentenceInProgress,
  writeUntranslated,
} from './recordingTranscription'
import { setTrackedTimeout } from './trackedTimers'

const maxSentences = 300
const maxEarlyTranslations = 32
/** In ms. The service takes the length of a recording only once it has settled. */
const settlingTime = 600

/** No translation outlives its connection or its language: what still waits for one does so in vain. */
export function clearEarlyTranslations() {
  const recording = currentRecording.value
  recording.earlyTranslations.clear()
  void writeDelayedSentences(recording)
}

/** Another connection begins with a sentence of its own: the one in progress stays as it is. */
export function endSentenceInProgress() {
  const recording = currentRecording.value
  const sentence = recording.partialSentence
  if (sentence?.text) {
    // Set by hand, since the old connection sends no final result any more. finishSentence then
    // puts a fresh object in its place, so results of the next connection cannot overwrite these
    // words.
    sentence.sentence_end = true
    writeLater(sentence, recording)
    finishSentence(sentence, recording)
  }
  clearEarlyTranslations()
}

/** Undefined when the frame holds no message. */
export function parseTranscriptionMessage(text: string): AsrMessage | undefined {
  const message = parseJson(text)
  return isJsonObject(message) ? readAsrMessage(message) : undefined
}

type Reply = (text: string) => void

export function handleTranscriptionMessage(
  message: AsrMessage,
  reply: Reply,
  recording = currentRecording.value,
) {
  const { type, session_id } = message
  if (type === 'result') {
    // Results return here, so the log below gets only the other messages.
    applyResultMessage(message, recording)
    return
  }
  logRecordingEvent('WEBSOCKET_MESSAGE', JSON.stringify(message))
  if (type === 'session_created') confirmSession(session_id, reply, recording)
  if (type === 'reconnect_success') tellDuration(reply, recording)
  if (type === 'pong') recording.wsManager?.markPongReceived()
  if (type === 'disconnect') {
    const { value } = recordingStatus
    // A paused recording asks for its session again too; in other states nothing is answered.
    const isLive = value === 'recording' || value === 'paused'
    if (isLive) reply(JSON.stringify({ type: 'reconnect', session_id: recording.sessionId }))
    else logRecordingEvent('WEBSOCKET_DISCONNECT_SKIP', value)
  }
}

function confirmSession(id: string | undefined, reply: Reply, recording: Recording) {
  // With a missing or foreign id the connection is closed before a file is named or a duration
  // told.
  if (!id || id !== recording.sessionId) {
    logRecordingEvent('SESSION_CREATED_MISMATCH', `${id} / ${recording.sessionId}`)
    recording.wsManager?.disconnect()
    return
  }
  logRecordingEvent('SESSION_CREATED', id)
  nameTranscriptFile(recording)
  setTrackedTimeout(() => {
    // The recording has ended, and its record is complete.
    if (recording.sessionId !== id) return
    // The flag is read and cleared in one go, so setting it once leads to one message from here.
    if (recording.resendDurationOnConnect) tellDuration(reply, recording)
    recording.resendDurationOnConnect = false
    nameTranscriptFile(recording)
    patchRecord(recording.recordId, { transcription_file_path: recording.transcriptFilePath })
  }, settlingTime)
}

function tellDuration(reply: Reply, recording: Recording) {
  reply(JSON.stringify({ type: 'duration', duration_ms: soundPosition(recording) }))
}

/**
 * How much of the recording went by before the sound that the service gets next, in ms. That is all of
 * it, unless a weak network holds some back.
 */
export function soundPosition({ recorderManager, recordTime } = currentRecording.value): number {
  // Without a recorder the seconds of recordTime are used: 12 gives 12000. A stream position of 0
  // counts, since ?? passes over null and undefined only.
  return recorderManager?.getStreamPosition() ?? recordTime * 1000
}

function applyResultMessage({ data }: AsrMessage, recording: Recording) {
  if (data?.text_type === 'translate') mergeTranslationResult(data, recording)
  else if (data) mergeRecognitionResult(data, recording)
  // Runs after either merge, also when the message had no data or the merge turned it down.
  writeSentenceInProgress(recording)
}

/** A result replaces what was known of the sentence that begins at the same time. */
function mergeRecognitionResult(data: LiveSentence, recording: Recording) {
  const { earlyTranslations, translationLanguage } = recording
  const { begin_time, sentence_end: isFinal, words } = data
  // A partial result may come without words, a final one may not.
  if (!data.text || (isFinal && !words.length)) {
    logRecordingEvent('WEBSOCKET_MESSAGE_ERROR', JSON.stringify(data))
    return
  }
  // The end of the last word marks how far the sound is recognised; without words, the sentence's
  // start has to do.
  recording.recorderManager?.noteRecognisedUntil(words.at(-1)?.end_time ?? begin_time)

  const finished = findFinishedSentence(begin_time, recording)
  const sentence = finished ?? sentenceInProgress(recording)
  const early = earlyTranslations.get(begin_time)
  const isSame = sentence.begin_time === begin_time
  // Another begin_time means that the object is about to hold another sentence. This has to come
  // before Object.assign, while the old values are still there to be taken back.
  if (!isSame) takeBackSentence(sentence, recording)
  const known = isSame ? sentence.translation_text : ''
  // Comes after data, so it wins over the translation_text in it. A sentence at 4000 translated as
  // "Hi" keeps "Hi" when its text is corrected; one at 7200 that takes over the object starts with
  // an empty translation, unless an early one waits.
  Object.assign(sentence, data, { translation_text: early?.text ?? known })
  if (early) sentence.translationLanguage = translationLanguage
  if (!isFinal) return

  // With a language set, only a final translation lets the sentence be appended here. Otherwise
  // mergeTranslationResult appends it once the final translation comes.
  if (translationLanguage && !early?.isFinal) writeUntranslated(sentence, recording)
  else void appendTranscriptSentence(sentence, recording)
  if (early?.isFinal) earlyTranslations.delete(begin_time)
  // A corrected sentence is in the list already; finishing it again would list it twice.
  if (!finished) finishSentence(sentence, recording)
}

function mergeTranslationResult(data: LiveSentence, recording: Recording) {
  const { begin_time, text, sentence_end: isFinal } = data
  const { earlyTranslations, partialSentence: partial, translationLanguage } = recording
  if (!text || !translationLanguage) return
  // The text is checked because a fresh sentence has begin_time 0 and would match the translation
  // of a sentence that really begins at 0.
  const isPartial = partial?.text && partial.begin_time === begin_time
  const sentence = findFinishedSentence(begin_time, recording) ?? (isPartial ? partial : undefined)
  if (sentence) Object.assign(sentence, { translation_text: text, translationLanguage })
  // Appended only when both sides are final and there are words. Otherwise the translation waits
  // for mergeRecognitionResult, so either of the two final messages may come first.
  if (isFinal && sentence?.sentence_end && sentence.words.length) {
    earlyTranslations.delete(begin_time)
    void appendTranscriptSentence(sentence, recording)
  } else {
    makeRoomFor(begin_time, earlyTranslations)
    earlyTranslations.set(begin_time, { text, isFinal })
  }
}

/**
 * A Map gives its keys in the order they were added, so the first is the oldest. With 32 entries,
 * a new begin_time pushes that one out, while a newer text for a begin_time already held costs no
 * other entry its place.
 */
function makeRoomFor(beginTime: number, translations: Recording['earlyTranslations']) {
  const [oldest] = translations.keys()
  const isFull = translations.size >= maxEarlyTranslations && !translations.has(beginTime)
  if (isFull && oldest !== undefined) translations.delete(oldest)
}

/** The latest one, since corrections concern what was said just now. */
function findFinishedSentence(beginTime: number, { liveSentences }: Recording) {
  return liveSentences.findLast(({ begin_time, text }) => begin_time === beginTime && text)
}

function sentenceInProgress(recording: Recording): LiveSentence {
  recording.partialSentence ??= newLiveSentence()
  return recording.partialSentence
}

/** The list keeps the latest sentences; the transcript's file has them all. */
function finishSentence(sentence: LiveSentence, recording: Recording) {
  const { liveSentences } = recording
  liveSentences.push(sentence)
  // The finished object now belongs to the list; without a new one, the next result would
  // overwrite it there.
  recording.partialSentence = newLiveSentence()
  // Leaves 299, so that the one in progress makes 300: a push that brings the list to 300 gives an
  // excess of 1. What is cut goes to writeDelayedSentences, as findFinishedSentence can no longer
  // find it for a late translation.
  const excess = liveSentences.length - (maxSentences - 1)
  if (excess > 0) void writeDelayedSentences(recording, liveSentences.splice(0, excess))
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
