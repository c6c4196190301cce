/*
 * Asks the recorder to start, and undoes a start that came to nothing. A recorder that refuses at
 * once goes straight to the failure path; one that accepts reports later through its events, and
 * those lead to the same path while nothing has been recorded. Neither function acts once the
 * recording is being cancelled or ended.
 */
import { translate } from '@/common/i18n'
import { workspaceScopeKey } from '@/common/team/workspaceContext'
import { showDialog } from '@/platform/surfaces/dialog'
import { rememberRecorderScope } from '../localRecords/recorderScope'
import { resetRecordingClock } from './recordingClock'
import { stopReminderVibration } from './recordingConfig'
import { stopKeepAlive } from './recordingKeepAlive'
import { logRecordingEvent } from './recordingLog'
import { isBackOnRecordingPage, closeRecordingPage } from './recordingPage'
import { recordingWorkspace, stopRecordingSession } from './recordingSession'
import {
  isJsSessionReady,
  recorderManager,
  recordingCancelling,
  recordingEnding,
  recordingInterrupted,
  sessionId,
  setRecordingStatus,
  startInProgress,
} from './recordingState'

/** The recorder tells later whether it records. */
export function startNativeRecorder(source: string) {
  const recorder = recorderManager.value
  if (!recorder || recordingCancelling.value || recordingEnding.value) {
    logRecordingEvent('START_NATIVE_SKIP', source)
    return
  }
  rememberRecorderScope(workspaceScopeKey(recordingWorkspace()))
  if (recorder.startRecording()) return
  logRecordingEvent('START_NATIVE_FAILED', source)
  void handleStartFailure('store.record.recordStartFailed')
}

/** Nothing was recorded: all that the start has taken is given back, and the user is told. */
export async function handleStartFailure(
  reason: 'store.record.recordStartFailed' | 'store.record.callInProgress',
) {
  // After the first failure the flag is false and the recorder is null, so a second report of the
  // same failure stops here and shows no second dialog.
  const isStarting = startInProgress.value || recorderManager.value !== null
  if (!isStarting || recordingCancelling.value || recordingEnding.value) return
  // Not awaited: all resets down to the session id run in one go, before the first await lets
  // other code see a half-cleared state.
  void recorderManager.value?.cleanup()
  recorderManager.value = null
  startInProgress.value = isJsSessionReady.value = recordingInterrupted.value = false
  setRecordingStatus('idle', 'start:failed')
  stopReminderVibration()
  resetRecordingClock()
  stopKeepAlive()
  void stopRecordingSession('recording_error')
  sessionId.value = ''

  // Whoever is not back on the recording page gets no dialog, and no page is closed.
  if (!(await isBackOnRecordingPage())) return
  const dialog = showDialog({
    title: translate('store.record.realtimeRecording'),
    content: translate(reason),
    confirmText: translate('store.record.back'),
    cancelText: '',
  })
  await dialog.closed
  void closeRecordingPage()
}
