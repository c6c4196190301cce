import { translate } from '@/common/i18n'
import { showAppToast } from '@/common/toast'
import { exitApp } from '@/platform/exit'
import { isRecordingUnderWay } from '@/store/recording/recordingState'

/** After the last page's back press. A recording would end with the app, so it keeps the app open. */
export function leaveApp() {
  if (!isRecordingUnderWay()) return exitApp()
  showAppToast({ title: translate('recording.notificationRecording') })
}
