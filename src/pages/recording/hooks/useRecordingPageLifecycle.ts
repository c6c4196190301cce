import { onUnmounted, ref, watch } from 'vue'
import { leavePage } from '@/common/leavePage'
import { AudioPermission } from '@/common/permissions/permissions'
import { trackPageView } from '@/common/tracking/tracking'
import { onPageHide, onPageLoad, onPageShow } from '@/platform/pages/pageLife'
import { onPermissionChange } from '@/platform/permissions'
import { RecordManager } from '@/platform/plugins/ts-record'
import { vibrateSync } from '@/platform/plugins/ts-vibrate'
import { hideLoading } from '@/platform/surfaces/loading'
import { setRecordingTargetFolder } from '@/store/listStore'
import { loadRecordingAccountConfig } from '@/store/recording/recordingConfig'
import { cleanupRecording, completelyEnd } from '@/store/recording/recordingEnd'
import { logRecordingEvent } from '@/store/recording/recordingLog'
import { recoverStaleRecording } from '@/store/recording/recordingRecovery'
import { initRecording, prepareRecording } from '@/store/recording/recordingStart'
import {
  currentRecording,
  isJsSessionReady,
  overviewOssKey,
  overviewSignal,
  recordingEnding,
  recordingStatus,
  recordTime,
  setRecordingStatus,
  setRecordTime,
  startInProgress,
  type Recording,
} from '@/store/recording/recordingState'

/** What the page does with its own components when the recording asks for it. */
interface RecordingPageHooks {
  askForMicrophone: () => void
  closePermissionDialog: () => void
  /** False while the page can't show the quick overview yet. */
  openOverview: () => boolean
}

/** In ms: the page is there before the phone asks for the microphone. */
const askAfter = 500
const closeDialogAfter = 150
const tryOverviewAgainAfter = 120

/**
 * Finds out, when the page opens, what becomes of the recording: one that runs goes on, what a crash
 * left is cleared away, and else a new one begins, at once or when the microphone is allowed. No page
 * begins a second one.
 */
export function useRecordingPageLifecycle(page: RecordingPageHooks) {
  const isOverviewOpen = ref(false)
  let isShown = false
  let hasLeft = false
  /** What the page begins; undefined for a recording that ran before. */
  let own: Recording | undefined
  let hasBegun = false
  let askTimer = 0
  let dialogTimer = 0
  let overviewTimer = 0

  onPageLoad(({ folder_public_id = '' }) => {
    setRecordingTargetFolder(folder_public_id)
    loadRecordingAccountConfig()
    vibrateSync('light')
    recoverStaleRecording('recording_page_onLoad')
    if (!takeUpRecording()) {
      prepareRecording()
      own = currentRecording.value
      begin()
    }
    openOverviewWhenReady()
  })

  onPageShow(() => {
    isShown = true
    openOverviewWhenReady()
    startWhenAllowed()
  })
  onPageHide(() => (isShown = false))
  // Browsers keep their settings without leaving the page.
  onUnmounted(onPermissionChange(startWhenAllowed))

  function startWhenAllowed() {
    if (!isShown || isOverviewOpen.value || !isMicrophoneGranted()) return
    // The user may have allowed it in the settings, with our explanation still open.
    clearTimeout(dialogTimer)
    dialogTimer = setTimeout(page.closePermissionDialog, closeDialogAfter)
    start()
  }

  /** True when there is a recording that goes on. */
  function takeUpRecording(): boolean {
    if (recordingEnding.value) return false
    if (startInProgress.value) return true
    const isIdle = recordingStatus.value === 'idle'
    const isNative = RecordManager.isNativeRecordingActive()
    if (isJsSessionReady.value && (isNative || !isIdle)) {
      if (isIdle) setRecordingStatus('recording', 'page_onload:native_resume')
      setRecordTime(recordTime.value)
      return true
    }
    if (isNative || !isIdle) {
      const branch = isIdle ? 'idle_native_js_not_ready' : 'frontend_active_js_not_ready'
      const facts = `recording=${recordingStatus.value}, recordTime=${recordTime.value}`
      const text = `source=onLoad, branch=${branch}, ${facts}, nativeActive=${isNative}`
      logRecordingEvent('PAGE_BOOTSTRAP_FORCE_STOP', text)
      RecordManager.forceStopNativeRecordingSession()
      setRecordingStatus('idle', 'page_onload:stale_frontend')
    }
    return false
  }

  function begin() {
    trackPageView('录音页面', { page_model: 10000004 })
    if (isMicrophoneGranted()) start()
    else askTimer = setTimeout(page.askForMicrophone, askAfter)
  }

  function start() {
    if (!own || hasBegun || hasLeft) return
    hasBegun = true
    void initRecording()
  }

  /** Nobody is left with a page that neither records nor says why. */
  function askAgain() {
    if (own && !hasBegun && !hasLeft && !isMicrophoneGranted()) page.askForMicrophone()
  }

  /** The recording has been saved, and its transcript is there to be summed up. */
  function isOverviewDue(): boolean {
    const isSaved = recordingEnding.value && recordingStatus.value === 'idle'
    return isSaved && overviewOssKey.value !== ''
  }

  function openOverviewWhenReady() {
    clearTimeout(overviewTimer)
    if (hasLeft || isOverviewOpen.value || !isOverviewDue()) return
    hideLoading()
    isOverviewOpen.value = page.openOverview()
    if (isOverviewOpen.value) {
      logRecordingEvent('OVERVIEW_OPEN', `速览弹窗已打开: oss_key=${overviewOssKey.value}`)
    } else {
      logRecordingEvent('OVERVIEW_OPEN_RETRY', '速览弹窗 ref 未就绪，延迟重试')
      overviewTimer = setTimeout(openOverviewWhenReady, tryOverviewAgainAfter)
    }
  }
  watch([overviewOssKey, overviewSignal], openOverviewWhenReady)

  function leave() {
    hasLeft = true
    clearTimeout(askTimer)
    clearTimeout(dialogTimer)
    clearTimeout(overviewTimer)
  }

  onUnmounted(() => {
    leave()
    setRecordingTargetFolder('')
    // Who leaves before the first sound records nothing; after it, the recording goes on.
    const isUnheard = own?.stage === 'new' && own === currentRecording.value
    if (isUnheard) cleanupRecording('cancel_delete')
    // Nobody else ends a recording whose overview can't be seen any more.
    if (isOverviewDue()) completelyEnd()
  })

  /** Without a microphone there is nothing to do here. */
  function leaveRecordingPage() {
    leave()
    page.closePermissionDialog()
    void leavePage()
  }

  return { start, askAgain, leaveRecordingPage }
}

function isMicrophoneGranted() {
  return new AudioPermission().checkPermission() === 'granted'
}
