/*
 * Checks the live transcription connection: the address it opens, its retries after failures, its
 * return after a pause or an interruption, and a whole recording that loses it midway. Where only
 * the attempts matter, a spy on NativeSocketTask's start answers in place of a socket; the last
 * test records and talks to a service that can be told to make trouble. The state lives in shared
 * refs and module variables, so the hook sets it up and clears it around each test, and tests undo
 * further changes with onTestFinished.
 */
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { FileManager } from '@/common/fileManager'
import { hostFor } from '@/common/hosts'
import { RecordManager } from '@/platform/plugins/ts-record'
import { NativeSocketTask } from '@/platform/plugins/ts-socket'
import { writeStorage } from '@/platform/storage'
import { signIn } from '@/testing/signIn'
import { createLocalRecord, findLocalRecord } from '../listStore'
import { userInfo } from '../userInfo'
import { getUserInfo } from '../userStore'
import { storedUserToken, workspaceBoot } from '../workspaceSession'
import { setupRecordEventListeners } from './recorderCallbacks'
import { acquireRecordingSession, resetRecordingSession } from './recordingSession'
import {
  hotWordsText,
  isJsSessionReady,
  liveSentences,
  partialSentence,
  recognitionLanguage,
  recorderManager,
  recordId,
  recordingStatus,
  sessionId,
  translationLanguage,
  vocabularyId,
  wsManager,
} from './recordingState'
import { finishTranscript } from './recordingTranscription'
import {
  buildTranscriptionUrl,
  disconnectTranscription,
  resetTranscriptionRuntime,
  startLiveTranscription,
} from './recordingWebSocketRuntime'
import { clearTrackedTimers } from './trackedTimers'

/** A busy machine takes its time to start a recorder. */
const busy = { timeout: 180_000 }

beforeEach(() => {
  recognitionLanguage.value = 'en'
  recordingStatus.value = 'recording'
  resetTranscriptionRuntime()
  // Vitest runs the returned function after the test. It cancels a retry still to come, which
  // could otherwise open a connection during the next test.
  return () => {
    disconnectTranscription('recording_finish')
    clearTrackedTimers()
    recordingStatus.value = 'idle'
  }
})

test('the address says what is heard, and nothing of what is not asked for', () => {
  sessionId.value = 'rec 1'
  // Each pair of name and value becomes one string joined by a comma, such as "duration,1500".
  // Reading through URL also undoes the encoding, so the values are compared as they were set.
  const query = () => [...new URL(buildTranscriptionUrl(1500)).searchParams].map(String)
  const version = expect.stringMatching(/^version,\d/)
  const asked = ['session_id,rec 1', 'duration,1500', 'language,zh-TW', 'recognition_language,en']
  // An empty provider is still sent, whereas an unset translation language or vocabulary adds no
  // field.
  expect(query()).toEqual([...asked, version, 'audio_save_enabled,false', 'provider,'])

  writeStorage('audioSaveEnabled', '1')
  writeStorage('provider', 'aliyun')
  translationLanguage.value = 'ja'
  vocabularyId.value = 'voc_1'
  // Unencoded, the & would end the field early and lose what follows.
  hotWordsText.value = '闻笺&,?'
  onTestFinished(() => void (translationLanguage.value = vocabularyId.value = ''))
  // Skips the five fields up to the version, which the first check covered.
  expect(query().slice(5)).toEqual([
    'audio_save_enabled,true',
    'provider,aliyun',
    'target_lang,ja',
    'vocabulary_id,voc_1',
    'byteplus_hotwords,闻笺&,?',
  ])
})

test('a connection that fails is tried again, ever more patiently, while the recording runs', () => {
  // Has to come before Date.now() is read, so that the start and the attempts share one clock.
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  sessionId.value = 'rec_1'
  const start = vi.spyOn(NativeSocketTask.prototype, 'start').mockReturnValue(false)
  onTestFinished(() => start.mockRestore())
  const begin = Date.now()
  const attempts: number[] = []
  start.mockImplementation(() => {
    attempts.push(Date.now() - begin)
    return false
  })
  startLiveTranscription()
  vi.advanceTimersByTime(45_000)
  // The waits are 2000, 4000 and 8000, then 15,000 twice, because 16,000 and 32,000 are capped.
  // The next attempt would come at 59,000.
  expect(attempts).toEqual([0, 2000, 6000, 14_000, 29_000, 44_000])
  recordingStatus.value = 'paused'
  // The attempt due at 59,000 falls into the pause: its timer runs, sees the status and does
  // nothing.
  vi.advanceTimersByTime(60_000)
  expect(attempts).toHaveLength(6)
})

test('a connection that was lost in a pause opens again, however short the recording is', () => {
  const start = vi.spyOn(NativeSocketTask.prototype, 'start').mockReturnValue(true)
  const recorder = new RecordManager('standard')
  const follow = vi.spyOn(recorder, 'onRecordingStateChange')
  recorderManager.value = recorder
  onTestFinished(() => {
    start.mockRestore()
    recorderManager.value = null
    isJsSessionReady.value = false
  })
  sessionId.value = 'rec_1'
  setupRecordEventListeners()
  // The spy's last call holds the listener that was just registered, so the test can speak for the
  // recorder.
  const [tellState] = follow.mock.lastCall ?? []
  tellState?.('recording')
  // The session is not ready yet, so the first start of the recorder opens nothing.
  expect(start).not.toHaveBeenCalled()
  isJsSessionReady.value = true
  tellState?.('paused')
  tellState?.('recording')
  expect(start).toHaveBeenCalledOnce()
})

test('a connection that was lost in an interruption comes back, also right after the last one', () => {
  const start = vi.spyOn(NativeSocketTask.prototype, 'start').mockReturnValue(true)
  const recorder = new RecordManager('standard')
  const follow = vi.spyOn(recorder, 'onRecordingEvent')
  recorderManager.value = recorder
  onTestFinished(() => {
    start.mockRestore()
    recorderManager.value = null
  })
  sessionId.value = 'rec_1'
  setupRecordEventListeners()
  const [tell] = follow.mock.lastCall ?? []
  // No time passes between the rounds, and each must add exactly one attempt: 1, then 2.
  for (const connections of [1, 2]) {
    tell?.('interruption_began')
    disconnectTranscription('recording_finish')
    tell?.('interruption_resume')
    expect(start).toHaveBeenCalledTimes(connections)
  }
})

test('no words are lost between connections, and the record gets all of them', busy, async () => {
  // Only the first two letters of the scheme change, so ws becomes http and wss becomes https.
  const trouble = (kind: string) =>
    fetch(`${hostFor('asr').replace(/^ws/, 'http')}/trouble`, { method: 'POST', body: kind })
  await signIn()
  await getUserInfo()
  const login = { account: userInfo.user_id, token: storedUserToken() }
  Object.assign(workspaceBoot, { ...login, status: 'ready' })
  resetRecordingSession()
  sessionId.value = ''
  expect(await acquireRecordingSession()).toBe(true)

  const recorder = new RecordManager('standard')
  recorderManager.value = recorder
  onTestFinished(() => {
    recorder.cleanup()
    recorderManager.value = null
  })
  recorder.useNativeSocketAudioStream()
  recorder.startRecording()
  // Sound is recorded before the connection opens, so the words from that time have to be caught
  // up on.
  await expect.poll(recorder.getRecordedDuration).toBeGreaterThan(1500)
  recordId.value = (await createLocalRecord({ name: 'Talk', status: 'recording' })).id
  startLiveTranscription()
  await expect.poll(() => partialSentence.value?.text).toBeTruthy()

  await trouble('stall')
  const stalledAt = recorder.getRecordedDuration()
  // Over 2500 ms are recorded between stall and drop, so that words lost there can show as a gap
  // beyond the 1500 ms allowed below.
  await expect.poll(recorder.getRecordedDuration).toBeGreaterThan(stalledAt + 2500)
  await trouble('drop')
  await expect.poll(() => wsManager.value?.isConnected()).toBe(false)
  await trouble('none')
  const wordsInProgress = () => partialSentence.value?.words ?? []
  // Waits for both a finished sentence and words in the next one; either count at 0 keeps it
  // polling.
  await expect.poll(() => liveSentences.value.length && wordsInProgress().length).toBeTruthy()
  recorder.stopRecording()

  const words = [...liveSentences.value.flatMap((sentence) => sentence.words), ...wordsInProgress()]
  // The silence before each word: one that begins at 1300 after one that ended at 1200 gives 100.
  // The first counts from 0, so missing words at the start show as well. A word that came twice or
  // out of order gives a negative gap.
  const gaps = words.map(({ begin_time }, at) => begin_time - (words[at - 1]?.end_time ?? 0))
  expect(Math.min(...gaps)).toBeGreaterThanOrEqual(0)
  expect(Math.max(...gaps)).toBeLessThan(1500)

  // The connection is still open: a sentence may end while the file is being uploaded.
  const finished = liveSentences.value.map(({ text }) => text)
  await finishTranscript()
  const record = findLocalRecord(recordId.value)
  expect(record).toMatchObject({ status: 'waiting', file_path: '' })
  expect(record?.transcription_file_path_oss_key).toContain('transcription')
  const file = await FileManager.readText(record?.transcription_file_path ?? '')
  // Looked for in JSON form, with its quotes and escapes, as the file holds it.
  for (const text of finished) expect(file).toContain(JSON.stringify(text))
})
