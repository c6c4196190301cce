import { watch } from 'vue'
import { privacyAuthorized } from '@/common/start/privacyGate'
import { pendingTeamJoin } from '@/common/team/teamJoin'
import { logFor } from '@/platform/log'
import { onNetworkChange, type NetworkStatus } from '@/platform/network'
import { isPageOpening, isTopPage } from '@/platform/pages/pages'
import { isConnected } from '@/platform/plugins/ts-networkInfo'
import { checkAppUpdate } from '@/store/apkUpdate'
import { userInfo } from '@/store/userInfo'
import { getUserInfo, redirectToProfileSurvey } from '@/store/userStore'
import { storedUserToken } from '@/store/workspaceSession'

const { warn } = logFor('App', '[App]')

let restoring = false
let retryTimer = 0
let stopFollowing: (() => void) | undefined

/** Signs the stored user in again and confirms it with the service. One run at a time. */
export async function restoreProfileOnLaunch() {
  if (restoring) return
  clearTimeout(retryTimer)
  restoring = true
  try {
    const { has_profile: isSurveyDue } = await getUserInfo()
    // Who has gone on meanwhile, to record or by a link, is not called back.
    const isHome = isTopPage('pages/index/index') && !isPageOpening()
    const isFree = isHome && !pendingTeamJoin.token
    if (isSurveyDue && isFree) redirectToProfileSurvey('/pages/index/index')
  } catch (failure) {
    warn('启动用户资料恢复失败，等待网络恢复后重试', failure)
  }
  restoring = false
  retryLater()
}

function retryLater() {
  clearTimeout(retryTimer)
  if (!isProfileMissing() || !isConnected()) return
  retryTimer = setTimeout(() => void restoreProfileOnLaunch(), 5000)
}

/** A token is stored, but whose it is has not been found out yet. */
export function isProfileMissing(): boolean {
  return storedUserToken() !== '' && !userInfo.isLogin
}

/** Follows the network and the login, once, however often the app is launched. */
export function followMissingProfile() {
  if (stopFollowing) return
  const stops = [onNetworkChange(onLaunchNetworkChange), watch(isProfileMissing, retryLater)]
  stopFollowing = () => stops.forEach((stop) => stop())
}

export function stopProfileRestore() {
  stopFollowing?.()
  stopFollowing = undefined
  clearTimeout(retryTimer)
}

function onLaunchNetworkChange(status: NetworkStatus) {
  if (!status.isConnected || !privacyAuthorized.value) return
  void checkAppUpdate(false)
  if (isProfileMissing()) void restoreProfileOnLaunch()
}
