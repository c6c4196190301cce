import { translate } from '@/common/i18n'
import { workspaceScopeKey } from '@/common/team/workspaceContext'
import { until } from '@/common/until'
import { closePages, openPages, restartAt } from '@/platform/pages/pages'
import { showDialog } from '@/platform/surfaces/dialog'
import { accessNotice } from '../accessNotice'
import { rememberRecorderScope } from '../localRecords/recorderScope'
import { resetRecordingClock } from './recordingClock'
import { stopReminderVibration } from './recordingConfig'
import { stopKeepAlive } from './recordingKeepAlive'
import { recordingWorkspace, stopRecordingSession } from './recordingSession'
import {
  isJsSessionReady,
  logRecordingEvent,
  recorderManager,
  recordingCancelling,
  recordingEnding,
  recordingInterrupted,
  sessionId,
  setRecordingStatus,
  startInProgress,
} from './recordingState'

export const recordingPage = 'pages/recording/index'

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
  const isStarting = startInProgress.value || recorderManager.value !== null
  if (!isStarting || recordingCancelling.value || recordingEnding.value) return
  void recorderManager.value?.cleanup()
  recorderManager.value = null
  startInProgress.value = isJsSessionReady.value = recordingInterrupted.value = false
  setRecordingStatus('idle', 'start:failed')
  stopReminderVibration()
  resetRecordingClock()
  stopKeepAlive()
  void stopRecordingSession('recording_error')
  sessionId.value = ''

  if (!(await isBackOnRecordingPage())) return
  const dialog = showDialog({
    title: translate('store.record.realtimeRecording'),
    content: translate(reason),
    confirmText: translate('store.record.back'),
    cancelText: '',
  })
  await dialog.closed
  void leaveRecordingPage()
}

/** No recording may begin, and the user is being told why: perhaps by a notice that the page shows. */
export async function leaveAfterRefusal() {
  await until(() => accessNotice.current?.route !== recordingPage)
  void leaveRecordingPage()
}

/** What the user has opened above it stays: the page goes as soon as it is on top. */
export async function leaveRecordingPage() {
  if (!(await isBackOnRecordingPage())) return
  if (!(await closePages())) void restartAt('/pages/index/index')
}

/** Resolves when the open recording page is on top; with false when it closes, or there is none. */
async function isBackOnRecordingPage(): Promise<boolean> {
  const page = openPages().findLast(({ route }) => route === recordingPage)
  const isTop = () => page !== undefined && openPages().at(-1) === page
  await until(() => isTop() || !openPages().some((open) => open === page))
  return isTop()
}
