import { asFailure, PhoneError, type Failure } from '../failure'
import { deleteFile, writeFile } from '../files/files'
import { openMicrophone } from '../recorder/microphone'
import { stayAwake } from '../recorder/stayAwake'
import type { SoundSource } from '../recorder/soundTask'
import { voiceBitRate, type VoiceNotice, type VoiceOrder } from '../recorder/voiceTask'

/** What the browser can do is fixed: speech of one channel at 16 kHz, with about 24,000 bits a second. */
export interface VoiceRecording {
  /** Of the m4a file. */
  filePath: string
  sampleRate: number
  channelCount: number
  bitRate: number
  /** It ends by itself then. */
  maxDurationMs: number
  /** The microphone is open. */
  success: () => void
  /** The file is whole, whoever has ended the recording. */
  onStop: (result: { filePath: string }) => void
  /** Nothing is left of it. */
  fail: (failure: Failure) => void
}

type Encoder = ReturnType<typeof openEncoder>

interface ActiveRecording {
  encoder: Encoder
  /** Ends it without a file. */
  drop: () => void
  finish: () => void
}

let readyEncoder: Encoder | undefined
let active: ActiveRecording | undefined

/** Whether the browser can make such recordings. The next one begins faster afterwards. */
export async function prepare(): Promise<boolean> {
  readyEncoder ??= openEncoder()
  return readyEncoder.isAble
}

/** Calls back later, and not at all for a recording that was cancelled. */
export function startRecording(recording: VoiceRecording) {
  cancelRecording()
  const { filePath, maxDurationMs, success, onStop, fail } = recording
  const encoder = readyEncoder ?? openEncoder()
  readyEncoder = undefined
  const isCurrent = () => active === own
  const letSleep = stayAwake()
  let timer = 0

  const microphone = openMicrophone({
    opened: encoder.listen,
    silenced: () => {},
    withdrawn: () => failWith(new PhoneError('the microphone was taken back')),
  })

  /** It may be open only after the user has answered the browser. */
  function closeMicrophone() {
    clearTimeout(timer)
    letSleep()
    microphone.then(
      (close) => close(),
      () => {},
    )
  }

  function failWith(reason: unknown) {
    if (!isCurrent()) return
    cancelRecording()
    fail(asFailure(reason))
  }

  async function save(file: ArrayBuffer) {
    await writeFile(filePath, new Blob([file], { type: 'audio/mp4' }))
    if (!isCurrent()) return void deleteFile(filePath)
    cancelRecording()
    onStop({ filePath })
  }

  const own: ActiveRecording = {
    encoder,
    drop() {
      closeMicrophone()
      encoder.close()
    },
    finish() {
      encoder.end()
      closeMicrophone()
    },
  }
  active = own

  encoder.whole.then(save).catch(failWith)
  begin().catch(failWith)

  async function begin() {
    const [isAble] = await Promise.all([encoder.isAble, microphone])
    if (!isCurrent()) return
    if (!isAble) throw new PhoneError('the browser can’t encode speech')
    timer = setTimeout(stopRecording, maxDurationMs)
    success()
  }
}

/** `onStop` follows. */
export function stopRecording() {
  active?.finish()
}

export function cancelRecording() {
  active?.drop()
  active = undefined
}

export const isRecording = (): boolean => active !== undefined

/** How loud it is, from 0 to 1. */
export const getAmplitude = (): number => active?.encoder.level() ?? 0

function openEncoder() {
  const worker = new Worker(new URL('../recorder/voiceEncoder.worker.ts', import.meta.url), {
    type: 'module',
  })
  let level = 0
  let tellAble: (isAble: boolean) => void = () => {}
  const isAble = new Promise<boolean>((resolve) => (tellAble = resolve))

  const whole = new Promise<ArrayBuffer>((resolve, reject) => {
    const failed = (message: string) => {
      tellAble(false)
      reject(new PhoneError(message))
    }
    worker.addEventListener('message', ({ data }: MessageEvent<VoiceNotice>) => {
      if (data.kind === 'able') tellAble(data.isAble)
      else if (data.kind === 'level') ({ level } = data)
      else if (data.kind === 'ended') resolve(data.file)
      else failed(data.message)
    })
    worker.addEventListener('error', ({ message }) => failed(message))
  })
  // Somebody may only have asked what it can do.
  whole.catch(() => {})

  const order = (next: VoiceOrder, transfer: Transferable[] = []) =>
    worker.postMessage(next, transfer)
  /** For browsers that let no app encode sound: Firefox on phones, and Safari before 26. */
  let recorder: MediaRecorder | undefined
  const records = typeof AudioEncoder === 'undefined'

  return {
    isAble: records ? Promise.resolve(true) : isAble,
    whole,
    level: () => level,
    listen(source: SoundSource, track: MediaStreamTrack) {
      order({ kind: 'listen', source }, [source])
      if (!records || recorder) return
      const options = { audioBitsPerSecond: voiceBitRate }
      recorder = new MediaRecorder(new MediaStream([track]), options)
      // Comes once, also when the microphone goes: the question ends then.
      recorder.addEventListener('dataavailable', ({ data }) =>
        order({ kind: 'end', recording: data }),
      )
      recorder.start()
    },
    end() {
      if (recorder) recorder.stop()
      else order({ kind: 'end' })
    },
    close: () => worker.terminate(),
  }
}
