import { isGrowing } from '../files/growingFile'
import { deleteKeptRecording, listKeptRecordings, recordingsDir } from '../media/keptRecordings'
import type { Silence } from '../recorder/microphone'
import { startRecording, type Recording, type RecordingFailure } from '../recorder/recording'
import { openSoundStream } from '../recorder/soundStream'
import { readStorage, removeStorage, writeStorage } from '../storage'

export type RecordingSource = 'mic' | 'internal'
export type NativeRecordingState = 'recording' | 'paused' | 'stopped' | 'error'
export type NativeRecordingEvent =
  | 'start'
  | 'pause'
  | 'resume'
  | 'interruption_began'
  | 'interruption_resume'
  | 'route_change_pause'
  | 'route_change_resume'
  | 'resume_failed'
  | 'resume_failed_no_input'
  | 'route_change_engine_start_failed'
  | 'reinitialize_failed'
  | 'source_changed'
  | 'device_unavailable'
  | 'error'
  | 'call_in_progress'
  | 'stop'

/** The path of the recording until it is cleaned up, so that the next start knows of a killed one. */
const sessionKey = 'recorder:session'

/** The one recording of the phone, whichever instance started it. */
let active: Recording | undefined

/** Each event and state comes after the call that caused it has returned. */
export class RecordManager {
  static isNativeRecordingActive = () => active !== undefined
  static isPersistedRecordingSessionActive = () => Boolean(readStorage(sessionKey))
  /** The file of a recording that was killed, until its mark is cleared; "" for none. */
  static getKilledRecordingPath = (): string => (active ? '' : String(readStorage(sessionKey)))
  /** Its file is kept. No event follows. */
  static forceStopNativeRecordingSession = () => {
    removeStorage(sessionKey)
    void release(active)
  }
  /** What a killed recording has left; one that runs keeps its mark. */
  static clearRecordingAbnormalExit = () => {
    if (!active) removeStorage(sessionKey)
  }
  /** The browser itself tells a recorder whether its page is in front. */
  static markAppForegroundState = (_inFront: boolean) => {}

  static getRecordingDebugDirectoryPath = (): string => recordingsDir
  /** The JSON text of a list. It takes a moment, because no browser reads a file at once. */
  static listRecordingDebugFilesJson = async () => JSON.stringify(await listKeptRecordings())
  /** False for the file that is being recorded. */
  static deleteRecordingDebugFile = (path: string) => !isGrowing(path) && deleteKeptRecording(path)

  private recording: Recording | undefined
  private tellState = (_state: NativeRecordingState) => {}
  private tellEvent = (_event: NativeRecordingEvent) => {}
  private silence: Silence | undefined
  private stream: ReturnType<typeof openSoundStream> | undefined

  /** Both sound the same: speech recognition wants 16 kHz. */
  constructor(readonly quality: 'standard' | 'medium') {}

  /** Ends whatever another instance records. */
  startRecording(): boolean {
    void release(active)
    this.silence = undefined
    this.stream &&= openSoundStream()
    const recording = startRecording({
      started: () => this.tell('recording', 'start'),
      silenced: (silence) => this.tellSilence(silence),
      written: (frame) => {
        this.stream?.add(frame, recording.duration())
      },
      failed: (cause) => {
        void release(recording)
        this.tell('error', failureEvents[cause])
      },
    })
    this.recording = active = recording
    writeStorage(sessionKey, recording.path)
    return true
  }

  /** "stop" comes when the file is whole, also for a recording that ended by itself. */
  stopRecording() {
    if (this.recording) void this.stop(this.recording)
  }

  private async stop(recording: Recording) {
    // Until then it counts as active: nobody takes it for a dead one.
    await recording.end()
    await release(recording)
    this.tell('stopped', 'stop')
  }

  pauseRecording() {
    if (!this.recording || this.recording !== active) return
    this.recording.pause()
    queueMicrotask(() => this.tell('paused', 'pause'))
  }

  /** Without a microphone, the recording goes on by itself as soon as there is one. */
  resumeRecording() {
    const { recording } = this
    if (!recording || recording !== active) return
    this.silence = recording.resume()
    queueMicrotask(() => {
      if (!this.silence) this.tell('recording', 'resume')
      else this.tellEvent(this.silence === 'lost' ? 'resume_failed_no_input' : 'interruption_began')
    })
  }

  /** Whether sound goes into the file just now. */
  isRecording = () => this.recording?.isCapturing() ?? false
  /** In ms; what was paused, muted or lost does not count. */
  getRecordedDuration = () => this.recording?.duration() ?? 0

  onRecordingStateChange(callback: (state: NativeRecordingState) => void) {
    this.tellState = callback
  }

  onRecordingEvent(callback: (event: NativeRecordingEvent) => void) {
    this.tellEvent = callback
  }

  // Browsers give no page the sound of other apps.
  isInternalRecordingAvailable = () => false
  getRecordingSource = (): RecordingSource => 'mic'
  setRecordingSource(_source: RecordingSource) {}
  switchRecordingSource(source: RecordingSource): boolean {
    const isAccepted = source === 'mic'
    if (isAccepted) queueMicrotask(() => this.tellEvent('source_changed'))
    return isAccepted
  }

  /** The sound also goes into the open transcription socket; while there is none, it waits. */
  useNativeSocketAudioStream() {
    this.stream ??= openSoundStream()
  }

  pauseNativeSocketAudioStream(isPaused: boolean) {
    if (isPaused) this.stream?.pause()
    else this.stream?.resume()
  }

  resumeNativeSocketAudioStream() {
    this.stream?.resume()
  }

  /** Where the sound begins that the socket gets next, in ms of the recording. */
  getStreamPosition = (): number => this.stream?.position() ?? this.getRecordedDuration()
  /** What was said up to this time is recognised: no other connection needs its sound. */
  noteRecognisedUntil = (time: number) => this.stream?.noteHeard(time)

  getRecordingFilePath = (): string => this.recording?.path ?? ''
  /** The upload makes one when it needs it. */
  getRecordingM4aFilePath = (): string => ''

  /**
   * Ends a recording that still runs; its file is kept. No event follows. Resolves when the file is
   * whole.
   */
  cleanup(): Promise<void> {
    this.tellState = this.tellEvent = () => {}
    if (readStorage(sessionKey) === this.recording?.path) removeStorage(sessionKey)
    const { recording } = this
    this.recording = undefined
    return release(recording)
  }

  private tell(state: NativeRecordingState, event: NativeRecordingEvent) {
    this.tellState(state)
    this.tellEvent(event)
  }

  private tellSilence(silence: Silence | undefined) {
    const before = this.silence
    this.silence = silence
    if (silence) this.tellEvent(silence === 'lost' ? 'route_change_pause' : 'interruption_began')
    else this.tellEvent(before === 'lost' ? 'route_change_resume' : 'interruption_resume')
  }
}

const failureEvents: Record<RecordingFailure, NativeRecordingEvent> = {
  'no microphone': 'error',
  'microphone in use': 'call_in_progress',
  withdrawn: 'device_unavailable',
  disk: 'error',
}

/** Nothing records from now on. Resolves when the file is whole. */
async function release(recording: Recording | undefined) {
  if (recording === active) active = undefined
  await recording?.end()
}
