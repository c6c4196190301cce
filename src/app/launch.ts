/*
 * Starts the app in two stages. launchApp keeps the link that opened the app and hands the rest to
 * the privacy gate, which runs it once the consent is there. That rest settles the update guide,
 * then calls the steps of the start without waiting for their results; what needs the network is
 * held back by a poll until there is a connection. Two variables of the module guard against
 * doubles: a flag for the steps of one launch, a timer for the poll.
 */
import { nextTick } from 'vue'
import { appShell } from '@/common/start/appShellState'
import { hostFor, vendorsAddress } from '@/common/hosts'
import { chooseFirstLocale } from '@/common/i18n'
import { readLaunchLink } from '@/common/start/launchLinks'
import { prefetchOneClickLogin } from '@/common/account/oneClickLogin'
import { installPermissionRequestTips } from '@/common/permissions/permissionRequestTips'
import { passPrivacyGate } from '@/common/start/privacyGate'
import { setupPush } from '@/common/push/pushSetup'
import { storedText } from '@/common/storedText'
import { trackPageView } from '@/common/tracking/tracking'
import { dropExportedFiles } from '@/hooks/shareExportedFile'
import { logFor } from '@/platform/log'
import { refreshWidgetClickBindings } from '@/platform/plugins/ts-desktop'
import { isConnected } from '@/platform/plugins/ts-networkInfo'
import { RecordManager } from '@/platform/plugins/ts-record'
import { readStorage, writeStorage } from '@/platform/storage'
import { systemInfo } from '@/platform/system'
import { dropForgottenFiles } from '@/platform/temporaryFiles'
import { findVendorsAt } from '@/platform/vendors'
import { dropOldDocuments } from '@/store/agent/documentCache'
import { dropLeftVoiceQuestions } from '@/store/agent/voiceFiles'
import { checkAppUpdate } from '@/store/apkUpdate'
import {
  fetchAudioLanguages,
  loadPublicInfo,
  loadRemoteConfig,
  readDeviceFacts,
} from '@/store/appStore'
import { checkLocalUpload } from '@/store/listStore'
import { recoverStaleRecording } from '@/store/recording/recordingRecovery'
import { loadExampleRecords } from '@/store/userListStore'
import { renewLoginToken, repeatPushRegistration } from '@/store/userStore'
import { storedUserToken } from '@/store/workspaceSession'
import { followMissingProfile, restoreProfileOnLaunch } from './profileRestore'
import { handleAppShow } from './visibility'

const { log } = logFor('App', '[App]')

let launchBodyDone = false
let onlinePollTimer = 0

export function launchApp({ appScheme = '' }: { appScheme?: string }) {
  appShell.pendingLaunchUrl = appScheme
  // The flag must fall before the gate gets its callback: left standing, it would make a second
  // launch skip every step.
  launchBodyDone = false
  installPermissionRequestTips()
  passPrivacyGate(continueLaunch)
}

function continueLaunch() {
  // Comes before the steps, so that nothing they store can pass for a trace of earlier use.
  settleUpdateGuide()
  runLaunchOnce()
  // A show event that came before the consent did nothing.
  if (appShell.appVisible) void nextTick(() => appShell.appVisible && handleAppShow())
}

/** The update guide is for those who knew the app before: decided once, at the first start. */
function settleUpdateGuide() {
  const key = 'workspace_update_guide_v1_eligible'
  // Anything but "yes" or "no" counts as undecided, also the empty answer for a missing key.
  if (['yes', 'no'].includes(String(readStorage(key)))) return
  const knowsTheApp =
    readStorage('onboarding_v1_done') === true || storedUserToken() || storedText('info')
  writeStorage(key, knowsTheApp ? 'yes' : 'no')
}

/** Everything that a start does once. No step waits for the one before it. */
function runLaunchOnce() {
  // A second callback in the same launch ends here.
  if (launchBodyDone) return
  launchBodyDone = true
  followMissingProfile()
  RecordManager.markAppForegroundState(true)
  recoverStaleRecording('app_onLaunch')
  readDeviceFacts()
  chooseFirstLocale(systemInfo().osLanguage)
  checkLocalUpload('launch')
  dropLeftVoiceQuestions()
  dropForgottenFiles()
  dropExportedFiles()
  dropOldDocuments()
  startWhenOnline()
  findVendorsAt(vendorsAddress)
  prefetchOneClickLogin()
  refreshWidgetClickBindings(hostFor('images'))
  setupPush()
  readLaunchLink(0)
}

/** Starts what needs the network, now or as soon as it is there. */
function startWhenOnline() {
  // Who is signed in is so offline, too. The service is asked once it can answer.
  void restoreProfileOnLaunch()
  log('网络已连接，开始获取用户信息和公共信息', isConnected())
  // Comes before the check, so that a second launch without network replaces the poll of the
  // first, and a poll that succeeds ends itself.
  clearInterval(onlinePollTimer)
  if (!isConnected()) {
    // When the network returns, the whole function runs again from its first line. With a return
    // 3.5 seconds after the launch, the check at 4 seconds goes on.
    onlinePollTimer = setInterval(() => isConnected() && startWhenOnline(), 1000)
    return
  }
  void renewLoginToken()
  repeatPushRegistration()
  void checkAppUpdate(false)
  void loadPublicInfo()
  void fetchAudioLanguages()
  void loadExampleRecords()
  void loadRemoteConfig()
  trackPageView('[App] 启动', { page_model: 10000000 })
}
