import { watch } from 'vue'
import { translate } from '@/common/i18n'
import { NotificationPermission } from '@/common/permissions/permissions'
import { appShell } from '@/common/start/appShellState'
import { showAppToast } from '@/common/toast'
import type { Failure } from '@/platform/failure'
import { logFor } from '@/platform/log'
import { KeepAlive } from '@/platform/plugins/ts-keepAlive'
import {
  isJsSessionReady,
  recorderManager,
  recordingInterrupted,
  recordingStatus,
  recordTimeText,
} from './recordingState'

const { warn } = logFor('store/recording/recordingKeepAlive')

// A notification shows that the phone records, also while the app is out of sight.

const keepAliveService = new KeepAlive()

watch(recordTimeText, (time) => {
  if (isJsSessionReady.value) showInNotification(time)
})

let hasPausedUnseen = false

// Some phones mute the microphone of an app out of sight until it is back: its user would never know.
watch([recordingInterrupted, () => appShell.appVisible], ([isInterrupted, isVisible]) => {
  if (isInterrupted) {
    showInNotification(translate('recording.notificationPaused'))
    hasPausedUnseen ||= !isVisible
  } else if (hasPausedUnseen && isVisible) {
    hasPausedUnseen = false
    if (recordingStatus.value !== 'recording') return
    showAppToast({ title: translate('recording.pausedInBackground'), duration: 5000 })
  }
})

/** Asks the user for the permission if need be. The recording doesn't wait for the answer. */
export async function startKeepAlive() {
  if (await tryKeepAlive()) return
  const permission = new NotificationPermission()
  if (permission.checkPermission() === 'granted') return
  const isGranted = await permission.requestPermission().catch(() => undefined)
  // The recording may be over by then.
  if (isGranted && recorderManager.value) await tryKeepAlive()
  else if (isGranted === false) {
    showAppToast({ title: translate('recording.notificationPermissionHint'), duration: 2500 })
  }
}

function tryKeepAlive(): Promise<boolean> {
  return new Promise((resolve) => {
    void keepAliveService.start({
      title: translate('recording.notificationTitle'),
      content: translate('recording.notificationRecording'),
      channelId: 'voxiny',
      channelName: 'voxiny',
      smallIcon: 'icon',
      enableSound: false,
      success: () => resolve(true),
      fail(failure) {
        logFailure(failure)
        resolve(false)
      },
    })
  })
}

export function showInNotification(content: string) {
  if (!keepAliveService.isActive()) return
  const title = translate('recording.notificationTitle')
  keepAliveService.update({ title, content, fail: logFailure })
}

export function stopKeepAlive() {
  keepAliveService.stop({ fail: logFailure })
}

function logFailure({ errMsg }: Failure) {
  warn('录音保活通知:', errMsg)
}
