import { ref } from 'vue'
import {
  listLexicons,
  prepareVocabulary,
  readLexicons,
  releaseVocabulary,
  type HotWordScope,
  type Lexicon,
} from '@/common/hotWords/hotWordsApi'
import { jsonString } from '@/common/json'
import { latestRun } from '@/common/latestRun'
import { isWorkspaceContextCurrent, type WorkspaceContext } from '@/common/team/workspaceContext'
import { trackClick } from '@/common/tracking/tracking'
import { sleep } from '@/platform/sleep'
import { userInfo } from '../userInfo'
import { logRecordingEvent } from './recordingLog'
import { recordingWorkspace } from './recordingSession'
import { hotWordsText, recordingStatus, vocabularyId, wsManager } from './recordingState'
import { disconnectForReconnect, startLiveTranscription } from './recordingWebSocketRuntime'

/** The lexicon of the running recording; 0 for none. */
export const activeLexiconId = ref(0)

/** The words of a lexicon, as the speech recognition knows them until they are released. */
interface Vocabulary {
  id: string
  words: string
  lexiconId: number
  /** Whose it is: only with these can it be released. */
  scope: HotWordScope
  token: string
}

/** In ms. The first words are worth more than their spelling. */
const connectionPatience = 1000

let active: Vocabulary | undefined
/** Of the default lexicon; false when there is none. */
let preparation = Promise.resolve(false)
let hasConnectedWithout = false
let isWaitingToConnect = false

/** The user may choose another lexicon while one is on its way. */
const choices = latestRun()
/** The lexicons that are on their way. */
const awaited: number[] = []

async function defaultLexiconId(): Promise<number> {
  const context = recordingWorkspace()
  if (!context.teamId) return userInfo.default_hot_word_lexicon_id
  const lexicons = await fetchLexicons('team', context.token)
  return lexicons.find(({ is_default }) => is_default)?.id ?? 0
}

/** Runs beside the start of a recording, which doesn't wait for it. */
export function prepareDefaultHotWord() {
  hasConnectedWithout = false
  preparation = prepareDefault()
}

async function prepareDefault(): Promise<boolean> {
  const startedAt = Date.now()
  const released = releaseActiveVocabulary()
  const isCurrent = choices.start()
  await released
  const lexiconId = await defaultLexiconId()
  if (lexiconId <= 0) return false
  logRecordingEvent('HOTWORD_PREPARE_BEFORE_WS', String(lexiconId))
  const vocabulary = await makeVocabulary(lexiconId, recordingWorkspace())
  if (vocabulary && !isCurrent()) void release(vocabulary)
  else if (vocabulary) void activate(vocabulary)
  logRecordingEvent('HOTWORD_PREPARE_DURATION', `${Date.now() - startedAt}ms`)
  return true
}

/** Opens the first connection, with the default lexicon if that is ready in time. */
export async function connectAfterDefaultHotWord() {
  if (isWaitingToConnect) {
    logRecordingEvent('WEBSOCKET_INIT_WAIT_HOTWORD_SKIP')
    return
  }
  isWaitingToConnect = true
  const isReady = preparation.then(() => true)
  hasConnectedWithout = !(await Promise.race([isReady, sleep(connectionPatience)]))
  isWaitingToConnect = false
  logRecordingEvent(
    hasConnectedWithout ? 'HOTWORD_PREPARE_WAIT_TIMEOUT' : 'HOTWORD_PREPARE_READY_BEFORE_WS',
  )
  if (recordingStatus.value === 'recording') startLiveTranscription()
  else logRecordingEvent('WEBSOCKET_INIT_AFTER_HOTWORD_SKIP', recordingStatus.value)
}

/** How long the start took with its lexicon. Nothing is told of a start without one. */
export async function trackRecordingPrepareDuration(startedAt: number) {
  if (!(await preparation)) return
  const duration = Date.now() - startedAt
  logRecordingEvent('RECORDING_PREPARE_DURATION', `${duration}ms`)
  trackClick('录音开启准备成功', { page_model: 1324, duration })
}

/** The running recording goes on with another lexicon; 0 for none. */
export async function switchLexicon(lexiconId: number) {
  const id = Math.max(0, lexiconId || 0)
  const context = recordingWorkspace()
  if (!isWorkspaceContextCurrent(context)) {
    logRecordingEvent('HOTWORD_SWITCH_STALE')
    return
  }
  if (id === activeLexiconId.value) {
    if (hasConnectedWithout && id) reconnectForHotWord('HOTWORD_SWITCH_RECONNECT_AFTER_TIMEOUT')
    return
  }
  const isCurrent = choices.start()
  const vocabulary = id ? await makeVocabulary(id, context) : undefined
  if (!isCurrent()) {
    if (vocabulary) void release(vocabulary)
    return
  }
  // What can't be had changes nothing.
  if (id && !vocabulary) return
  void activate(vocabulary)
  reconnectForHotWord('HOTWORD_SWITCH_RECONNECT')
}

function reconnectForHotWord(event: string) {
  const { value } = recordingStatus
  if (value !== 'recording' && value !== 'paused') return
  hasConnectedWithout = false
  logRecordingEvent(event, String(activeLexiconId.value))
  if (wsManager.value) disconnectForReconnect('hotword_reconnect')
  startLiveTranscription()
}

/** For a recording that is over: what is still on its way comes too late. */
export function releaseActiveVocabulary(): Promise<void> {
  choices.cancel()
  return activate()
}

/** Resolves when the service has taken back the one before. */
async function activate(vocabulary?: Vocabulary) {
  const replaced = active
  active = vocabulary
  activeLexiconId.value = vocabulary?.lexiconId ?? 0
  vocabularyId.value = vocabulary?.id ?? ''
  hotWordsText.value = vocabulary?.words ?? ''
  if (vocabulary) logRecordingEvent('HOTWORD_PREPARE_OK', String(vocabulary.lexiconId))
  if (replaced) await release(replaced)
}

/** Whoever asks for the same words gets the same vocabulary: it stays while the recording needs it. */
async function release({ id, lexiconId, scope, token }: Vocabulary) {
  if (id === active?.id || awaited.includes(lexiconId)) return
  const { code } = await releaseVocabulary(id, scope, token)
  if (code !== 200) logRecordingEvent('HOTWORD_RELEASE_FAILED', `code=${code}`)
}

/** Nothing when the service refuses or the user has gone to another space: recordings go on without. */
async function makeVocabulary(
  lexiconId: number,
  context: WorkspaceContext,
): Promise<Vocabulary | undefined> {
  awaited.push(lexiconId)
  const vocabulary = await requestVocabulary(lexiconId, context)
  awaited.splice(awaited.indexOf(lexiconId), 1)
  if (!vocabulary || isWorkspaceContextCurrent(context)) return vocabulary
  void release(vocabulary)
  return undefined
}

async function requestVocabulary(
  lexiconId: number,
  context: WorkspaceContext,
): Promise<Vocabulary | undefined> {
  if (!isWorkspaceContextCurrent(context)) return undefined
  const scope = context.teamId ? 'team' : 'personal'
  const { token } = context
  const { code, data } = await prepareVocabulary({ lexicon_id: lexiconId }, scope, token)
  const id = jsonString(data, 'vocabulary_id')
  if (code !== 200 || !id) {
    logRecordingEvent('HOTWORD_PREPARE_FAILED', `code=${code}`)
    return undefined
  }
  const lexicons = await fetchLexicons(scope, token)
  const words = lexicons.find((lexicon) => lexicon.id === lexiconId)?.word ?? ''
  return { id, words, lexiconId, scope, token }
}

async function fetchLexicons(scope: HotWordScope, token: string): Promise<Lexicon[]> {
  const { code, data } = await listLexicons(1, 100, scope, token)
  if (code === 200) return readLexicons(data)
  logRecordingEvent('HOTWORD_FETCH_FAILED', `code=${code}`)
  return []
}
