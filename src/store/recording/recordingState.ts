import { computed, markRaw, reactive, ref, shallowRef, type WritableComputedRef } from 'vue'
import { runtimeEnv } from '@/common/hosts'
import type { WebSocketManager } from '@/common/socket/webSocketManager'
import { formatClock } from '@/common/time'
import type { LiveSentence } from '@/common/types/liveTranscript'
import type { AttachPoint, RecordingMark } from '@/common/types/recording'
import { logFor } from '@/platform/log'
import type { RecordManager, RecordingSource } from '@/platform/plugins/ts-record'

const { warn } = logFor('store/recording/recordingState', '[StateMachine]')

// The one recording of the app: every screen may look, only the engine changes it. The files of the
// engine meet here, so this one imports none of them.

/**
 * All that one recording has. A step that waits takes its recording first, and then writes only to
 * that: another one may run by then.
 */
export type Recording = ReturnType<typeof newRecording>

export function newRecording() {
  return reactive({
    /** It runs from the first sound on, and is over when it is saved or thrown away. */
    stage: 'new' as 'new' | 'running' | 'ending' | 'over',
    /** Why it ended by itself, for its user to read; "" when they ended it. */
    endReason: '',
    /** The local record; 0 while there is none. */
    recordId: 0,
    recordName: '',
    /** Whole seconds of recorded sound. */
    recordTime: 0,
    /** `recordTime` for the user to read. */
    recordTimeText: '00:00',
    recorderManager: shallowRef<RecordManager | null>(null),
    /** Resolves when the recorder has written its file to the end: a busy disk may take its time. */
    soundIsWhole: Promise.resolve(),
    /** The session on the service; "" while there is none. */
    sessionId: '',

    recognitionLanguage: '',
    /** The user has chosen it for this recording. */
    isLanguageChosen: false,
    /** "" while nothing is translated. */
    translationLanguage: '',
    /** The user has turned the translation on or off in this recording. */
    isTranslationChosen: false,
    /** The account that was signed in when it ended, or "". Undefined until then. */
    endedFor: undefined as string | undefined,
    displayMode: 'bilingual' as 'bilingual' | 'original' | 'translated',

    /** The finished sentences of the live transcript, oldest first. */
    liveSentences: [] as LiveSentence[],
    /** The sentence that is being spoken. */
    partialSentence: null as LiveSentence | null,
    /** Translations of sentences that are not finished, by begin time. */
    earlyTranslations: markRaw(new Map<number, { text: string; isFinal: boolean }>()),
    /** "" until the service has confirmed a session of this recording. */
    transcriptFilePath: '',
    transcriptFile: markRaw({
      /** Sentences that it lacks or has without their translation, by begin time. */
      missing: new Map<number, LiveSentence>(),
      isCreated: false,
      /** What it has of each sentence. */
      written: new WeakMap<LiveSentence, string>(),
      /** Each write waits for the one before. */
      writing: Promise.resolve(),
      /** The timer of the next look at the sentence that is being spoken; 0 for none. */
      nextWrite: 0,
    }),
    liveMarks: [] as RecordingMark[],
    attachPoints: [] as AttachPoint[],
    /** Pictures that are on their way into it. */
    newPictures: markRaw(new Set<Promise<unknown>>()),
    userNotes: '',
    /** The uploaded transcript, from which the quick overview is made. */
    overviewOssKey: '',

    /** The connection to the speech recognition. */
    wsManager: shallowRef<WebSocketManager | null>(null),
    /** The next connection has to tell the service how long the recording already is. */
    resendDurationOnConnect: false,
  })
}

/** The recording that the screens show: it is about to begin, runs or was the last one. */
export const currentRecording = shallowRef(newRecording())

/** A value of the current recording, for whoever doesn't mind which one that is. */
function current<Name extends keyof Recording>(name: Name): WritableComputedRef<Recording[Name]> {
  return computed({
    get: () => currentRecording.value[name],
    set: (value) => (currentRecording.value[name] = value),
  })
}

export const recordId = current('recordId')
export const recordName = current('recordName')
export const recordTime = current('recordTime')
export const recordTimeText = current('recordTimeText')
export const recorderManager = current('recorderManager')
export const sessionId = current('sessionId')
export const recognitionLanguage = current('recognitionLanguage')
export const translationLanguage = current('translationLanguage')
export const displayMode = current('displayMode')
export const liveSentences = current('liveSentences')
export const partialSentence = current('partialSentence')
export const transcriptFilePath = current('transcriptFilePath')
export const liveMarks = current('liveMarks')
export const attachPoints = current('attachPoints')
export const userNotes = current('userNotes')
export const overviewOssKey = current('overviewOssKey')
export const wsManager = current('wsManager')
export const resendDurationOnConnect = current('resendDurationOnConnect')

// There are never two recordings side by side: they share the microphone, and what guards it.

export type RecordingStatus = 'idle' | 'initializing' | 'recording' | 'paused' | 'stopped' | 'error'

export const recordingStatus = ref<RecordingStatus>('idle')

/** A recording is being started; there may be no sound yet. */
export const startInProgress = ref(false)
/** The recorder has said "start": from here on there is sound to save. */
export const isJsSessionReady = ref(false)

export const recordingClockTimer = ref(0)

export const recordingSource = ref<RecordingSource>('mic')
/** The recorder can take the sound of other apps. */
export const internalSourceAvailable = ref(false)

/** A phone call, another app or a lost microphone holds the recording paused. */
export const recordingInterrupted = ref(false)
/** What the recording waits for then. */
export const interruptionCause = ref<'microphone taken' | 'microphone lost'>('microphone taken')
/** The user is throwing the recording away. */
export const recordingCancelling = ref(false)
/** The recording has stopped and is being saved. */
export const recordingEnding = ref(false)

/** The hot words of the recording as the speech recognition knows them; "" without any. */
export const vocabularyId = ref('')
export const hotWordsText = ref('')

/** Grows each time the quick overview should open. */
export const overviewSignal = ref(0)

/** False while a recording is being made ready, runs or waits. */
export function isRecordingInactive(): boolean {
  const { value } = recordingStatus
  return recordingEnding.value || value === 'idle' || value === 'stopped'
}

/** From its start until it is saved, with its overview. */
export function isRecordingUnderWay(): boolean {
  return startInProgress.value || recordingEnding.value || !isRecordingInactive()
}

export function isSocketUp(): boolean {
  const socket = wsManager.value
  return socket !== null && (socket.isConnected() || socket.isConnecting())
}

/** A longer recording ends by itself. */
export function maxRecordingMinutes(): number {
  return runtimeEnv() === 'dev' ? 45 : 300
}

export function setRecordTime(seconds: number, recording = currentRecording.value) {
  recording.recordTime = seconds
  recording.recordTimeText = formatClock(seconds)
}

// Status

const allowedNext: Record<RecordingStatus, readonly RecordingStatus[]> = {
  idle: ['initializing', 'recording'],
  initializing: ['recording', 'idle', 'error'],
  recording: ['paused', 'stopped', 'idle', 'error'],
  paused: ['recording', 'stopped', 'idle', 'error'],
  stopped: ['idle', 'error'],
  error: ['idle'],
}

interface StatusChange {
  from: RecordingStatus
  to: RecordingStatus
  reason: string
  /** In ms since 1970. */
  time: number
}

/** The last changes, for whoever has to find out what happened. */
export const statusHistory: StatusChange[] = []

/** An unexpected change is logged and made all the same: the recorder knows best what it does. */
export function setRecordingStatus(to: RecordingStatus, reason: string) {
  const from = recordingStatus.value
  if (from === to) return
  if (!allowedNext[from].includes(to)) warn(`非法转换: ${from} -> ${to}, reason=${reason}`)
  recordingStatus.value = to
  statusHistory.push({ from, to, reason, time: Date.now() })
  if (statusHistory.length > 40) statusHistory.shift()
}

// Runs: a step that has waited goes on only while its recording is still the current one.

export const recordingEpoch = ref(0)

export function bumpRecordingEpoch(): number {
  return ++recordingEpoch.value
}

export function isCurrentEpoch(epoch: number): boolean {
  return epoch === recordingEpoch.value
}

// Sound source

export function syncRecordingSource() {
  const recorder = recorderManager.value
  if (recorder) recordingSource.value = recorder.getRecordingSource()
}

export function refreshInternalSourceAvailability() {
  internalSourceAvailable.value = recorderManager.value?.isInternalRecordingAvailable() ?? false
}
