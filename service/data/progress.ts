import type { Text } from '../../src/texts.ts'
import type { AudioRecord } from './records.ts'

export type Status = 'pending' | 'processing' | 'success' | 'failed'

interface Progress {
  status: Status
  /** That of the transcript alone, which is ready before the rest. */
  transcript: Status
  stage: string
  label: Text
}

const none: Text = ['', '', '', '']

/** How long each step takes, in milliseconds: long enough to be seen. */
const steps: (Progress & { lasts: number })[] = [
  {
    lasts: 1500,
    status: 'pending',
    transcript: 'pending',
    stage: 'queued',
    label: ['排队中', '排隊中', 'Waiting', '順番待ち'],
  },
  {
    lasts: 3500,
    status: 'processing',
    transcript: 'processing',
    stage: 'transcribing',
    label: ['转写中', '轉寫中', 'Transcribing', '文字起こし中'],
  },
  {
    lasts: 3000,
    status: 'processing',
    transcript: 'success',
    stage: 'summarizing',
    label: ['生成总结中', '產生總結中', 'Summarizing', '要約を作成中'],
  },
]

/**
 * How far the service is with a record. It follows from the time alone, so that no restart stops it;
 * when the clock was set back, all is done.
 */
export function progressOf({
  startedAt,
  isFailure,
}: Pick<AudioRecord, 'startedAt' | 'isFailure'>): Progress {
  let left = Date.now() - startedAt
  if (left >= 0) {
    for (const step of steps) {
      left -= step.lasts
      if (left < 0) return step
    }
  }
  const status = isFailure ? 'failed' : 'success'
  return { status, transcript: status, stage: 'done', label: none }
}

const listening = steps.reduce((sum, { lasts }) => sum + lasts, 0)

/** When all is done, unless somebody has it done once more. */
export function readyAt({ startedAt }: Pick<AudioRecord, 'startedAt'>): number {
  return startedAt + listening
}

/** The app asks every few seconds. */
const failureIsTold = 10_000

/** Whether the app is to hear that the speakers couldn't be told apart. The old transcript stands. */
export function haveSpeakersJustFailed({
  startedAt,
  isSpeakerFailure = false,
}: Pick<AudioRecord, 'startedAt' | 'isSpeakerFailure'>): boolean {
  const age = Date.now() - startedAt
  return isSpeakerFailure && age >= listening && age < listening + failureIsTold
}

/** Something that the service writes when somebody asks for it. */
export interface Task {
  startedAt: number
  isFailure: boolean
}

const waiting = 1000
const writing = 4000

/** Follows from the time alone, too. */
export function taskStatusOf({ startedAt, isFailure }: Task): Status {
  const age = Date.now() - startedAt
  if (age >= 0 && age < waiting) return 'pending'
  if (age >= 0 && age < waiting + writing) return 'processing'
  return isFailure ? 'failed' : 'success'
}

/** How long it takes yet, in milliseconds. */
export function timeLeft({ startedAt }: Task) {
  return Math.min(waiting + writing, Math.max(0, startedAt + waiting + writing - Date.now()))
}
