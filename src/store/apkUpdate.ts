import { computed, reactive } from 'vue'
import { noteUpdatePrompt, runUpdatePrompt, type UpdatePrompt } from '@/common/update/appUpdate'
import { finiteNumberOr } from '@/common/json'
import { translate } from '@/common/i18n'
import { storedText } from '@/common/storedText'
import { showAppToast } from '@/common/toast'
import { compareVersions } from '@/common/update/versions'
import { deleteFile, fileExists, userDataDir } from '@/platform/files/files'
import { download } from '@/platform/http/download'
import type { TransferProgress } from '@/platform/http/transfers'
import { logFor } from '@/platform/log'
import { readStorage, removeStorage, writeStorage } from '@/platform/storage'
import { appInfo } from '@/platform/system'
import { isSecureAddress } from '@/platform/webAddress'
import { appState } from './appStore'
import { isRecordingUnderWay } from './recording/recordingState'

const { log, error } = logFor('store/apkUpdate', '[ApkUpdate]')

interface ApkUpdateState extends UpdatePrompt {
  /** In percent; 100 only once the file is whole. */
  apkDownloadProgress: number
  /** Of the whole file, else "". */
  apkDownloadPath: string
}

/** The newer version of the app that the user is offered, and how far its package is. */
export const apkUpdateState = reactive<ApkUpdateState>({
  isShow: false,
  version_code: '',
  title: '',
  changelog: '',
  is_force: 0,
  platform: '',
  apk_download_url: '',
  apkDownloadState: 'idle',
  apkDownloadProgress: 0,
  apkDownloadPath: '',
})

/** Nobody can close the dialog of a forced update, so it waits for a recording to end. */
export const isUpdateDialogDue = computed(() => {
  const { isShow, is_force } = apkUpdateState
  return isShow && !(is_force === 1 && isRecordingUnderWay())
})

const pathStart = `${userDataDir}/voxiny-update-`

let isLeftToUser = false

const isDownloading = () => apkUpdateState.apkDownloadState === 'downloading'

/** Builds for a store are updated there, and never by a package of their own. */
export function isStoreBuild(): boolean {
  return appInfo().channel === 'google'
}

/** `manual`: the user asked, so "nothing new" is told as well. */
export async function checkAppUpdate(manual: boolean) {
  if (isLeftToUser && !manual) return
  await runUpdatePrompt(manual, apkUpdateState, restoreApkDownloadState)
  if (manual && apkUpdateState.isShow && !isUpdateDialogDue.value) {
    showAppToast({ title: translate('components.upgrade.recording') })
  }
}

export function dismissUpdateDialog() {
  if (apkUpdateState.is_force !== 1) noteUpdatePrompt()
  apkUpdateState.isShow = false
}

/**
 * The user has the file, and the rest is up to them: this run asks no more, even for a forced update.
 * The next one deletes the app's own copy, which the browser may still be reading, and looks anew.
 */
export function leaveUpdateToUser() {
  isLeftToUser = true
  removeStorage('apkUpdateVersion')
  dismissUpdateDialog()
}

/** Finds out what has become of a download that an earlier run began or finished. */
export function restoreApkDownloadState() {
  if (isStoreBuild() || isLeftToUser) return
  forgetSystemDownload()
  const version = storedText('apkUpdateVersion')
  const path = storedText('apkUpdateFilePath')
  if (!version && !path) return
  if (!version || compareVersions(version, appState.version) <= 0) {
    forgetApk('idle')
    removeStorage('apkUpdateVersion')
    removeStorage('apkUpdateReadyPromptVersion')
    return
  }
  // What the service has offered since is at least as new.
  if (!apkUpdateState.version_code) {
    apkUpdateState.version_code = version
    apkUpdateState.is_force = finiteNumberOr(readStorage('apkUpdateForce'))
    apkUpdateState.title = storedText('apkUpdateTitle')
    apkUpdateState.changelog = storedText('apkUpdateChangelog')
  }
  if (isDownloading()) return
  if (storedText('apkUpdateCompleteVersion') === version && fileExists(path)) {
    showApkReady(version, path)
  } else {
    forgetApk('failed')
  }
}

/** Earlier versions of the app left their downloads to the phone. */
function forgetSystemDownload() {
  const id = readStorage('apkUpdateDownloadId')
  if (!id) return
  const version = storedText('apkUpdateVersion')
  if (version) deleteFile(`${userDataDir}/Download/voxiny-update-${fileSafe(version)}.apk`)
  removeStorage('apkUpdateDownloadId')
  log('ignored legacy DownloadManager task', id)
}

/** Answers whether a download runs now. */
export function startApkDownload(): boolean {
  if (isStoreBuild()) return false
  if (isDownloading()) return true
  const { version_code: version, apk_download_url: url } = apkUpdateState
  if (!isSecureAddress(url)) return false

  forgetApk('downloading')
  const path = `${pathStart}${fileSafe(version)}-${Date.now()}.apk`
  writeStorage('apkUpdateFilePath', path)
  writeStorage('apkUpdateVersion', version)
  writeStorage('apkUpdateForce', apkUpdateState.is_force)
  writeStorage('apkUpdateTitle', apkUpdateState.title)
  writeStorage('apkUpdateChangelog', apkUpdateState.changelog)
  removeStorage('apkUpdateReadyPromptVersion')
  void downloadApk(url, path, version)
  return true
}

async function downloadApk(url: string, path: string, version: string) {
  log('download started', 'version', version, 'path', path)
  const end = await download({ url, path, onProgress: progressReader() })
  if (end.answered && end.statusCode === 200 && fileExists(path)) {
    log('download complete', 'status', end.statusCode, 'installPath', path)
    writeStorage('apkUpdateCompleteVersion', version)
    showApkReady(version, path)
    return
  }
  if (end.answered) error('downloaded APK is invalid', 'status', end.statusCode, 'path', path)
  else error('download failed', end.errCode, end.errMsg)
  forgetApk('failed')
}

function progressReader() {
  let lastTenth = -1
  return ({ percent, bytes, totalBytes }: TransferProgress) => {
    apkUpdateState.apkDownloadProgress = Math.min(percent, 99)
    const tenth = Math.floor(apkUpdateState.apkDownloadProgress / 10)
    if (tenth !== lastTenth) log('download progress', `${bytes}/${totalBytes}`)
    lastTenth = tenth
  }
}

function showApkReady(version: string, path: string) {
  Object.assign(apkUpdateState, {
    apkDownloadState: 'complete',
    apkDownloadProgress: 100,
    apkDownloadPath: path,
  })
  promptApkReady(version)
}

/** Opens the dialog for a finished download, once for each version. */
function promptApkReady(version: string) {
  if (storedText('apkUpdateReadyPromptVersion') === version) return
  writeStorage('apkUpdateReadyPromptVersion', version)
  noteUpdatePrompt()
  apkUpdateState.isShow = true
}

/** Deletes what has been downloaded, whole or not. */
export function forgetApk(next: 'idle' | 'downloading' | 'failed') {
  const path = storedText('apkUpdateFilePath')
  if (path.startsWith(pathStart) && path.endsWith('.apk')) deleteFile(path)
  removeStorage('apkUpdateFilePath')
  removeStorage('apkUpdateCompleteVersion')
  Object.assign(apkUpdateState, {
    apkDownloadState: next,
    apkDownloadProgress: 0,
    apkDownloadPath: '',
  })
}

function fileSafe(version: string): string {
  return version.replace(/[^\w.-]/g, '_')
}
