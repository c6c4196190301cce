import { onUnmounted, ref, watch } from 'vue'
import { AudioPermission } from '@/common/permissions/permissions'
import { trackPageView } from '@/common/tracking/tracking'
import { onPageLoad, onPageShow } from '@/platform/pages/pageLife'
import { closePages, isTopPage, restartAt } from '@/platform/pages/pages'
import { RecordManager } from '@/platform/plugins/ts-record'
import { vibrateSync } from '@/platform/plugins/ts-vibrate'
import { hideLoading } from '@/platform/surfaces/loading'
import { setRecordingTargetFolder } from '@/store/listStore'
import { loadRecordingAccountConfig } from '@/store/recording/recordingConfig'
import { completelyEnd } from '@/store/recording/recordingEnd'
import { recoverStaleRecording } from '@/store/recording/recordingRecovery'
import { initRecording } from '@/store/recording/recordingStart'
import {
  isJsSessionReady,
  logRecordingEvent,
  overviewOssKey,
  overviewSignal,
  recorderManager,
  recordingEnding,
  recordingStatus,
  recordTime,
  setRecordingStatus,
  setRecordTime,
  startInProgress,
} from '@/store/recording/recordingState'

/** What the page does with its own components when the recording asks for it. */
export interface RecordingPageHooks {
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
 * Finds out, each time the page opens or shows, what becomes of the recording: one that runs goes on,
 * what a crash left is cleared away, and else a new one begins.
 */
export function useRecordingPageLifecycle(page: RecordingPageHooks) {
  const isOverviewOpen = ref(false)
  let hasLeft = false
  let isStarting = false
  let askTimer = 0
  let dialogTimer = 0
  let overviewTimer = 0

  onPageLoad(({ folder_public_id = '' }) => {
    setRecordingTargetFolder(folder_public_id)
    loadRecordingAccountConfig()
    vibrateSync('light')
    recoverStaleRecording('recording_page_onLoad')
    if (!takeUpRecording()) begin()
    openOverviewWhenReady()
  })

  onPageShow(() => {
    openOverviewWhenReady()
    if (isOverviewOpen.value || !isMicrophoneGranted()) return
    // The user may have allowed it in the settings, with our explanation still open.
    clearTimeout(dialogTimer)
    dialogTimer = setTimeout(page.closePermissionDialog, closeDialogAfter)
    startIfIdle()
  })

  function startIfIdle() {
    if (recordingStatus.value === 'idle' && !recorderManager.value) void start()
  }

  /** True when there is a recording that goes on. */
  function takeUpRecording(): boolean {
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
    if (isIdle) trackPageView('录音页面', { page_model: 10000004 })
    setRecordTime(0)
    return false
  }

  function begin() {
    if (isMicrophoneGranted()) void start()
    else askTimer = setTimeout(page.askForMicrophone, askAfter)
  }

  async function start() {
    if (isStarting || hasLeft) return
    isStarting = true
    await initRecording()
    isStarting = false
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

  // The user wanted a new recording while the one before it was still being saved.
  watch(recordingEnding, (isEnding) => {
    if (!isEnding && isTopPage('pages/recording/index')) startIfIdle()
  })

  function leave() {
    hasLeft = true
    clearTimeout(askTimer)
    clearTimeout(dialogTimer)
    clearTimeout(overviewTimer)
  }

  onUnmounted(() => {
    leave()
    setRecordingTargetFolder('')
    // Nobody else ends a recording whose overview can't be seen any more.
    if (isOverviewDue()) void completelyEnd()
  })

  /** Without a microphone there is nothing to do here. */
  async function leaveRecordingPage() {
    leave()
    page.closePermissionDialog()
    if (!(await closePages())) void restartAt('/pages/index/index')
  }

  return { start, leaveRecordingPage }
}

function isMicrophoneGranted() {
  return new AudioPermission().checkPermission() === 'granted'
}
