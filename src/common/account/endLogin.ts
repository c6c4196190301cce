import { logout as leaveGoogle } from '@/platform/plugins/hy-googleSignIn'
import { restartAt } from '@/platform/pages/pages'
import { sleep } from '@/platform/sleep'
import { readStorage, removeStorage, writeStorage } from '@/platform/storage'
import { hideLoading, showLoading } from '@/platform/surfaces/loading'
import { forgetOtherDocuments } from '@/store/agent/documentCache'
import { forgetDrafts } from '@/store/drafts'
import { forgetFolderList } from '@/store/folderList'
import { recordingStatus } from '@/store/recording/recordingState'
import { cloudList, loadExampleRecords, resetCloudListQuery } from '@/store/userListStore'
import { userInfo } from '@/store/userInfo'
import { resetUser } from '@/store/userStore'
import { forgetLists, storedUserToken } from '@/store/workspaceSession'
import { isUnclear, refusalWords } from '../failureText'
import { translate } from '../i18n'
import { notWritten, written } from '../lookup'
import type { ApiResponse } from '../request'
import { showAppToast } from '../toast'
import { fetchUserInfo, requestAccountDeletion } from './accountApi'
import { sendForAccount } from './accountWork'
import { endImpersonation } from './impersonationSession'

/** Holds true until the phone has forgotten the user, also when the app is killed on the way. */
const pendingKey = 'voxiny.pending_logout_relaunch.v1'

let isEnding = false

/** The home page starts anew and forgets the user. The service is told nothing. */
export async function signOut() {
  if (recordingStatus.value !== 'idle') {
    showAppToast({ title: translate('home.logoutRecordingBlocked') })
    return
  }
  if (isEnding) return
  isEnding = true
  showLoading()
  endImpersonation()
  writeStorage(pendingKey, true)
  leaveGoogle()
  hideLoading()
  showAppToast({ title: translate('home.logoutSuccess') })
  await restartAt('/pages/index/index')
  isEnding = false
}

/** For the home page, before it shows anything. */
export function finishSignOut() {
  if (readStorage(pendingKey) !== true) return
  resetUser()
  resetCloudListQuery()
  cloudList.value = []
  forgetFolderList()
  void loadExampleRecords()
  removeStorage(pendingKey)
}

/** The login whose account may be deleted already: nobody knows. */
let maybeDeleted = ''

/** Once the service has agreed, nothing holds the sign-out up, wherever the user goes meanwhile. */
export async function deleteAccount() {
  if (isEnding) return
  isEnding = true
  const token = storedUserToken()
  const userId = userInfo.user_id
  showLoading({ title: translate('cancel.canceling') })
  const answer = await sendForAccount(requestAccountDeletion, {
    name: 'account:deletion',
    find: findAccountDeletion,
  })
  // The service signs a deleted account out everywhere, also when its answer got lost.
  const isAccepted = answer?.code === 200 || (answer?.code === 401 && maybeDeleted === token)
  if (answer && isUnclear(answer)) maybeDeleted = token
  hideLoading()
  if (isAccepted) {
    writeStorage(pendingKey, true)
    forgetDrafts(userId)
    forgetLists(userId)
    forgetOtherDocuments(userId, [])
  }
  await sleep(1500)
  if (isAccepted) {
    showAppToast({ title: translate('cancel.cancelSuccess'), icon: 'success' })
    await sleep(1000)
    finishSignOut()
    leaveGoogle()
    await restartAt('/pages/index/index')
  } else if (answer) {
    const failed = refusalWords(answer) || translate('cancel.cancelFailed')
    showAppToast({ title: isUnclear(answer) ? translate('cancel.cancelUnclear') : failed })
  }
  isEnding = false
}

/** The service signs a deleted account out everywhere. */
async function findAccountDeletion(): Promise<ApiResponse | null> {
  const { code } = await fetchUserInfo()
  if (code === 401) return written()
  return code === 200 ? notWritten : null
}
