/*
 * Asks whether to throw the current recording away and, after a yes, cleans it up, deletes its
 * local record and files and closes its page. The recording and its page are remembered before the
 * question and compared afterwards, as both can change while it is open. `recordingCancelling` is
 * set from the yes until the page has been dealt with, so a second yes meanwhile does nothing.
 */
import { watch } from 'vue'
import { translate } from '@/common/i18n'
import { deleteRecordingFiles } from '@/common/records/recordingFileCleanup'
import { trackClick } from '@/common/tracking/tracking'
import { asFailure } from '@/platform/failure'
import { logFor } from '@/platform/log'
import { closePages, openPages } from '@/platform/pages/pages'
import { vibrateSync } from '@/platform/plugins/ts-vibrate'
import { showDialog } from '@/platform/surfaces/dialog'
import { hideLoading } from '@/platform/surfaces/loading'
import { deleteLocalRecords, indexOfLocalRecord } from '@/store/listStore'
import { cleanupRecording } from '@/store/recording/recordingEnd'
import { recordingPage } from '@/store/recording/recordingPage'
import { currentRecording, recordingCancelling } from '@/store/recording/recordingState'
import { recordingTheme } from '@/store/recording/recordingTheme'

const { error } = logFor('pages/recording/discardRecording')

/** Throws the recording away, if the user really wants that. */
export async function askToDiscardRecording() {
  const recording = currentRecording.value
  const page = openPages().findLast(({ route }) => route === recordingPage)
  const dialog = showDialog({
    content: translate('recording.delete_text'),
    confirmText: translate('recording.discardRecording'),
    confirmColor: recordingTheme.value.destructiveAction,
    cancelText: translate('recording.keepRecording'),
  })
  // Who is led to another page reads nothing there of the recording.
  const stopWatching = watch(() => openPages().at(-1), dialog.close)
  const end = await dialog.closed
  stopWatching()
  if (end !== 'confirm' || recordingCancelling.value) return
  // Another one has begun behind the question.
  if (recording !== currentRecording.value) return
  trackClick('取消录音', { page_model: 1224, duration: recording.recordTime })
  recordingCancelling.value = true
  try {
    await discard()
  } catch (reason) {
    // A failure is only logged, so that the page still closes and the flag is released.
    error('删除录音时发生错误:', asFailure(reason).errMsg)
  }
  // Closes only the page the question was asked for, not one that now lies above it.
  if (page && openPages().at(-1) === page) await closePages()
  recordingCancelling.value = false
}

async function discard() {
  // Read before the clean-up, after which the current recording may no longer hold them.
  const { recordId: id, recorderManager: recorder, stage } = currentRecording.value
  const paths = [recorder?.getRecordingFilePath(), recorder?.getRecordingM4aFilePath()]
  hideLoading()
  if (stage === 'running') vibrateSync('medium')
  cleanupRecording('cancel_delete')
  if (id > 0 && indexOfLocalRecord(id) !== -1) await deleteLocalRecords([id])
  // Without a recorder both paths are undefined and no file is named.
  await deleteRecordingFiles(paths.filter((path) => path !== undefined))
}
