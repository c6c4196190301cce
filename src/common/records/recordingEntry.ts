import { hasPlaceForFiles } from '@/platform/diskSpace'
import { askForLastingStorage } from '@/platform/lastingStorage'
import { pageUrl } from '@/platform/pages/address'
import { closePages, openPage, openPages } from '@/platform/pages/pages'
import { isConnected } from '@/platform/plugins/ts-networkInfo'
import { showDialog } from '@/platform/surfaces/dialog'
import { destroyAudio } from '@/store/audioStore'
import { LocalListStore } from '@/store/listStore'
import {
  currentRecording,
  isRecordingInactive,
  recordingEnding,
  recordingStatus,
} from '@/store/recording/recordingState'
import { userInfo } from '@/store/userInfo'
import { openLogin } from '../account/loginHost'
import { translate } from '../i18n'
import { trackClick } from '../tracking/tracking'

/** As many records as may wait on a phone that is offline. */
const offlineRecordingLimit = 3

const recordingRoute = 'pages/recording/index'

/** The page is on its way. */
let isOpening = false

/**
 * The record button, a reminder or a shortcut: leads back to the recording page if one is open. Who is
 * offline can record without being signed in.
 */
export function openRecordingPage(folderId = '') {
  if (isOpening) return
  const at = openPages().findIndex((page) => page.route === recordingRoute)
  if (at >= 0) {
    // A page whose recording is over is about to close.
    const isOver = currentRecording.value.stage === 'over' && !recordingEnding.value
    void closePages(openPages().length - (isOver ? at : at + 1))
    if (!isOver) return
  }
  const folder = folderId.startsWith('fld_') ? folderId : undefined
  // Whoever records may go back to it, also when their login has ended meanwhile.
  if (isConnected() && !userInfo.isLogin && isRecordingInactive()) {
    trackClick('点击录音触发登录', { page_model: 10000004 })
    openLogin(returnUrl(folder))
    return
  }
  if (!hasPlaceForFiles()) return
  const isFull = LocalListStore.list.length >= offlineRecordingLimit
  if (!isConnected() && isFull && recordingStatus.value === 'idle') {
    void explainLimit()
    return
  }
  destroyAudio()
  const url = pageUrl(`/${recordingRoute}`, { folder_public_id: folder })
  isOpening = true
  void openPage(url, { animation: 'slide-in-bottom' }).finally(() => (isOpening = false))
  void askForLastingStorage()
}

function returnUrl(folder: string | undefined) {
  const route = openPages().at(-1)?.route ?? 'pages/index/index'
  return pageUrl(`/${route}`, { folder_id: route === 'pages/folder/detail' ? folder : undefined })
}

async function explainLimit() {
  const { isLogin } = userInfo
  const dialog = showDialog({
    title: translate('public.title'),
    content: translate(isLogin ? 'public.uploadFirst' : 'public.content'),
    cancelText: isLogin ? '' : translate('app.cancelText'),
    confirmText: translate('app.confirmText'),
  })
  if ((await dialog.closed) === 'confirm' && !isLogin) openLogin('/pages/index/index')
}
