/*
 * Does what is due when the app comes to the front or leaves it. `showApp` notes the link and the
 * visibility before `handleAppShow` does the rest, and `hideApp` takes back what must not go on
 * unseen. Without the privacy consent, only the flags, the link and the stopping of the update
 * timer are handled. `wasHidden` connects the two ways: it tells a return from the first show.
 */
import { appShell } from '@/common/start/appShellState'
import { checkInPlaceUpdate, isUpdateOnPhone } from '@/common/update/appUpdate'
import { readLaunchLink } from '@/common/start/launchLinks'
import { hideLoginBusy } from '@/common/account/loginHost'
import { checkOnboardingGate } from '@/common/start/onboardingGate'
import { privacyAuthorized } from '@/common/start/privacyGate'
import { syncPushTags } from '@/common/push/pushTags'
import { trackPageView } from '@/common/tracking/tracking'
import { useNetworkDetection } from '@/hooks/useNetworkDetection'
import { checkSharedFiles } from '@/hooks/useShareExtension'
import { logFor } from '@/platform/log'
import { setBadgeNum } from '@/platform/plugins/push'
import { clearLaunchScheme } from '@/platform/plugins/ts-desktop'
import { isConnected } from '@/platform/plugins/ts-networkInfo'
import { RecordManager } from '@/platform/plugins/ts-record'
import { apkUpdateState, checkAppUpdate, restoreApkDownloadState } from '@/store/apkUpdate'
import { setAppInBackground } from '@/store/appStore'
import { recoverStaleRecording } from '@/store/recording/recordingRecovery'
import { recordingStatus } from '@/store/recording/recordingState'
import { comeBack } from './outdating'
import { isProfileMissing, restoreProfileOnLaunch } from './profileRestore'

const { log } = logFor('App', '[App]')
const { startNetworkDetection, stopNetworkDetection } = useNetworkDetection()

/**
 * 0 means that no timer runs; `startUpdateTimer` relies on it.
 */
let updateTimer = 0
let wasHidden = false

export function showApp({ appScheme = '' }: { appScheme?: string }) {
  // A show without a link leaves one that is still pending in place.
  if (appScheme) appShell.pendingLaunchUrl = appScheme
  appShell.appVisible = true
  handleAppShow()
}

/** Everything that is due whenever the app comes to the front. */
export function handleAppShow() {
  if (!privacyAuthorized.value) return
  hideLoginBusy()
  startUpdateTimer()
  // Not awaited, so a slow network does not hold up the steps below.
  if (isConnected() && isProfileMissing()) void restoreProfileOnLaunch()
  syncPushTags()
  void checkAppUpdate(false)
  log('onAppShow')
  readLaunchLink(0)
  restoreApkDownloadState()
  RecordManager.markAppForegroundState(true)
  recoverStaleRecording('app_onShow')
  if (checkSharedFiles()) appShell.sharedImportStarted = true
  checkOnboardingGate(false)
  // Every status but `idle` stops the detection, a paused recording too.
  if (recordingStatus.value === 'idle') startNetworkDetection()
  else stopNetworkDetection()
  setAppInBackground(false)
  setBadgeNum(0)
  // Only a show after `hideApp` counts as a return. The flag is cleared afterwards, so another
  // show without hiding does not outdate everything again.
  if (wasHidden) comeBack()
  wasHidden = false
}

export function hideApp() {
  appShell.appVisible = false
  appShell.sharedImportStarted = false
  stopUpdateTimer()
  if (!privacyAuthorized.value) return
  wasHidden = true
  stopNetworkDetection()
  trackPageView('[App] 关闭/后台:', { page_model: 10000001 })
  setAppInBackground(true)
  // The same link, opened again later, counts as new.
  appShell.lastHandledLink = ''
  RecordManager.markAppForegroundState(false)
  clearLaunchScheme()
}

function startUpdateTimer() {
  // Several shows may come without a hide between them. A second interval would overwrite the id
  // of the first, which could then no longer be cleared. The conditions are read at each tick,
  // every five minutes, so being offline skips a tick and does not end the timer.
  updateTimer ||= setInterval(() => {
    const isDue = isConnected() && !isUpdateOnPhone(apkUpdateState)
    if (appShell.appVisible && privacyAuthorized.value && isDue) {
      void checkInPlaceUpdate({ packageOnly: true })
    }
  }, 300_000)
}

export function stopUpdateTimer() {
  clearInterval(updateTimer)
  // With the old id left here, `||=` would take the timer for a running one and never start it
  // again.
  updateTimer = 0
}
