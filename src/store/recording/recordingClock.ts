import {
  currentRecording,
  recordingClockTimer,
  recordTimeText,
  setRecordTime,
} from './recordingState'
import { clearTrackedInterval, setTrackedInterval } from './trackedTimers'

/** In ms. Often enough that no second is skipped. */
const period = 200

/** The clock counts the sound that is in the file, not the time that goes by. */
export function startRecordingClock() {
  recordingClockTimer.value ||= setTrackedInterval(() => followRecordedSound(), period)
}

export function followRecordedSound(recording = currentRecording.value) {
  const { recorderManager, recordTime } = recording
  if (!recorderManager) return
  const seconds = Math.floor(recorderManager.getRecordedDuration() / 1000)
  if (seconds !== recordTime) setRecordTime(seconds, recording)
}

export function stopRecordingClock() {
  clearTrackedInterval(recordingClockTimer.value)
  recordingClockTimer.value = 0
}

/** The next recording begins at 0; of this one, `recordTime` still knows the length. */
export function resetRecordingClock() {
  stopRecordingClock()
  recordTimeText.value = '00:00'
}
