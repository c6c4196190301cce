import { reactive, readonly } from 'vue'
import { latestRun } from '@/common/latestRun'
import { AudioPermission } from '@/common/permissions/permissions'
import { deleteFile } from '@/platform/files/files'
import { logFor } from '@/platform/log'
import {
  cancelRecording,
  getAmplitude,
  prepare,
  startRecording,
  stopRecording,
} from '@/platform/plugins/ts-recorder'
import { newVoicePath } from './voiceFiles'

const { error } = logFor('store/agent/voiceRecorder', '[AI voice]')

/** From "uploading" on, the question is on its way to become text. After "failed" it can be sent again. */
export type VoiceStage =
  'idle' | 'preparing' | 'recording' | 'saving' | 'saved' | 'uploading' | 'transcribing' | 'failed'

export interface VoiceState {
  stage: VoiceStage
  /** Of the finished recording, while there is one. */
  filePath: string
}

interface VoiceRecorderOptions {
  /** The question is still wanted. */
  valid: () => boolean
  /** The app records nothing itself. */
  canRecord: () => boolean
  /** Why there is no recording. */
  refused: (reason: VoiceRefusal) => void
}

export type VoiceRefusal = 'unavailable' | 'permission' | 'recording_conflict' | 'recording'

/** In ms. */
const longestQuestion = 180_000

/** The recorder that has the microphone: there is one for all chats. */
let holder: object | undefined

/** Records one question after the other. */
export function createVoiceRecorder({ valid, canRecord, refused }: VoiceRecorderOptions) {
  const state = reactive<VoiceState>({ stage: 'idle', filePath: '' })
  const attempts = latestRun()
  const self = {}
  const isFree = () => holder === undefined && canRecord()

  async function start() {
    if (state.stage !== 'idle') return
    if (!isFree()) return refused('recording_conflict')
    const isLatest = attempts.start()
    state.stage = 'preparing'
    const refusal = await findRefusal()
    if (!isLatest()) return
    if (!refusal && valid()) return record(isLatest)
    state.stage = 'idle'
    if (refusal && valid()) refused(refusal)
  }

  /** A browser that can't make such files need not ask the user for the microphone. */
  async function findRefusal(): Promise<VoiceRefusal | undefined> {
    if (!(await prepare())) return 'unavailable'
    if (!(await new AudioPermission().requestRecordingPermission())) return 'permission'
    return isFree() ? undefined : 'recording_conflict'
  }

  function record(isLatest: () => boolean) {
    holder = self
    const begun = Date.now()
    startRecording({
      filePath: newVoicePath(),
      sampleRate: 16_000,
      channelCount: 1,
      bitRate: 24_000,
      maxDurationMs: longestQuestion,
      success: () => void (state.stage = 'recording'),
      onStop({ filePath }) {
        release()
        if (isLatest() && valid()) Object.assign(state, { filePath, stage: 'saved' })
        else deleteFile(filePath)
      },
      fail({ errCode, errMsg }) {
        error(`recorder error ${errCode} after ${Date.now() - begun}ms: ${errMsg}`)
        release()
        if (!isLatest()) return
        state.stage = 'idle'
        refused('recording')
      },
    })
  }

  function release() {
    if (holder === self) holder = undefined
  }

  function stop() {
    if (state.stage !== 'recording') return
    state.stage = 'saving'
    stopRecording()
  }

  /** Nothing is left of the question. */
  function cancel() {
    attempts.cancel()
    if (holder === self) cancelRecording()
    release()
    discardFile()
    state.stage = 'idle'
  }

  function discardFile() {
    if (state.filePath) deleteFile(state.filePath)
    state.filePath = ''
  }

  return {
    state: readonly(state),
    setStage: (stage: VoiceStage) => void (state.stage = stage),
    start,
    stop,
    cancel,
    discardFile,
    amplitude: getAmplitude,
  }
}
