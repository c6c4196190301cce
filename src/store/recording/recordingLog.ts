import { shallowRef } from 'vue'
import { formatDate } from '@/common/time'
import type { RecordingLogEntry } from '@/common/types/liveTranscript'
import { userInfo } from '../userInfo'

/** What developers can read in the app about the recording, newest first. */
export const recordingDebugLog = shallowRef<RecordingLogEntry[]>([])

const maxLogEntries = 200
let newEntries: RecordingLogEntry[] = []
let flushTimer = 0
let lastEntry = { type: '', text: '', time: 0 }

export function logRecordingEvent(type: string, text = '') {
  if (userInfo.user_type !== 'dev') return
  const time = Date.now()
  const isRepeat = type === lastEntry.type && text === lastEntry.text
  if (isRepeat && time - lastEntry.time <= 1000) return
  lastEntry = { type, text, time }
  newEntries.push({ time: formatDate(time, 'HH:mm:ss'), type, text })
  if (newEntries.length >= maxLogEntries) flushLog()
  // Many entries come at once; the page that shows them need not follow each.
  else flushTimer ||= setTimeout(flushLog, 300)
}

function flushLog() {
  clearTimeout(flushTimer)
  flushTimer = 0
  const entries = newEntries.toReversed()
  newEntries = []
  recordingDebugLog.value = [...entries, ...recordingDebugLog.value].slice(0, maxLogEntries)
}

export function clearRecordingDebugLog() {
  clearTimeout(flushTimer)
  flushTimer = 0
  newEntries = []
  lastEntry = { type: '', text: '', time: 0 }
  recordingDebugLog.value = []
}
