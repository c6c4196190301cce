import { watch } from 'vue'
import { fetchUserInfo } from '@/common/account/accountApi'
import { endImpersonation } from '@/common/account/impersonationSession'
import { translate } from '@/common/i18n'
import { coerceObject, isJsonObject, parseJson } from '@/common/json'
import { latestRun } from '@/common/latestRun'
import { currentRegion, keepRegion } from '@/common/region'
import { apiRequest } from '@/common/request'
import { storedText } from '@/common/storedText'
import { showAppToast } from '@/common/toast'
import { logFor } from '@/platform/log'
import { pageUrl } from '@/platform/pages/address'
import { isTopPage, replacePage } from '@/platform/pages/pages'
import { isConnected } from '@/platform/plugins/ts-networkInfo'
import { readStorage, removeStorage, writeStorage } from '@/platform/storage'
import { refreshAccountConfigCache } from './accountConfig'
import { isRecordingUnderWay } from './recording/recordingState'
import { accountRevision, readProfile, signedOut, userInfo, type UserInfo } from './userInfo'
import { isLoginDoubtful, removeLoginToken, storedUserToken } from './workspaceSession'

const { error, log } = logFor('store/userStore')

// What is known of a person belongs to their login: nobody sees the one before.
watch(storedUserToken, forgetUser, { flush: 'sync' })

export function hasLoginToken(): boolean {
  return storedUserToken() !== ''
}

export interface UserInfoResult {
  /** True when the questionnaire is due, which is the opposite of the user's `has_profile`. */
  has_profile: boolean
}

/** Restores the user from the phone, then asks the service to confirm the login. */
export async function getUserInfo(isWanted?: () => boolean): Promise<UserInfoResult> {
  const token = storedUserToken()
  if (!token) {
    resetUser()
    return { has_profile: false }
  }
  userInfo.token = token
  refreshes.cancel()
  restoreProfile()
  return isConnected() ? askForUser(token, isWanted) : { has_profile: false }
}

const refreshes = latestRun()

/**
 * The user may have changed their name or settings on another phone, or have been signed out there. No
 * recording is held up by that.
 */
export async function refreshUser() {
  const isLatest = refreshes.start()
  const isWanted = () => isLatest() && userInfo.isLogin && !isRecordingUnderWay()
  if (isWanted()) await askForUser(storedUserToken(), isWanted).catch(() => {})
}

/** Asks the service once it has refused the login. */
export async function hasLoginEnded(): Promise<boolean> {
  if (isLoginDoubtful()) await refreshUser()
  return !hasLoginToken()
}

async function askForUser(token: string, isWanted = () => true): Promise<UserInfoResult> {
  const region = currentRegion()
  const answer = await fetchUserInfo()
  // Another login since then has a profile of its own, and must not be ended by this answer.
  if (storedUserToken() !== token || !isWanted()) return { has_profile: false }
  if (answer.code === 401) {
    showAppToast({ title: translate('login.sessionExpired') })
    resetUser()
  }
  if (answer.code !== 200) return { has_profile: false }
  if (!isJsonObject(answer.data)) {
    error('getUserInfo error:', 'an answer without data')
    throw new Error('the service sent no user')
  }
  // Older versions of the app didn't keep it, and their logins go on.
  keepRegion(region)
  signIn(answer.data)
  writeStorage('info', JSON.stringify(answer.data))
  await refreshAccountConfigCache()
  return { has_profile: userInfo.isLogin && !userInfo.has_profile }
}

/** Signs out on this phone. */
export function resetUser() {
  accountRevision.value++
  removeLoginToken()
  forgetUser()
}

function forgetUser() {
  Object.assign(userInfo, signedOut, { token: storedUserToken() })
  removeStorage('info')
  removeStorage('recording_account_config_cache')
  endImpersonation()
}

export async function renewLoginToken() {
  if (userInfo.token) await apiRequest({ url: 'api/renew-token', method: 'POST' })
}

/** Set until the service has answered the last registration for pushes. */
const isPushPending = 'push_registration_pending'

/** Pushes go to the phone that signed in last, in the language that it speaks now. */
export async function updatePushClientId() {
  if (!hasLoginToken()) return
  writeStorage(isPushPending, true)
  const data = { client_id: storedText('push_clientid') }
  const { code } = await apiRequest({ url: 'api/user/client-id', method: 'PUT', data })
  if (code > 0) removeStorage(isPushPending)
  log('updateDeviceId', code)
}

/** A registration that got lost would leave the user without pushes. */
export function repeatPushRegistration() {
  if (readStorage(isPushPending) === true && isConnected()) void updatePushClientId()
}

/** Leads to `target` by way of the questionnaire, which is offered once a day at most. "" leads nowhere else. */
export function redirectToProfileSurvey(target: string) {
  const key = `has_profile_${userInfo.user_id}`
  const today = new Date().getDate()
  if (readStorage(key) !== today) {
    writeStorage(key, today)
    void replacePage(pageUrl('/pages/profile/profile', { redirect_url: target }))
  } else if (target && !isTopPage(target.slice(1))) {
    void replacePage(target)
  }
}

function restoreProfile() {
  const stored = storedText('info')
  if (!stored) return
  try {
    signIn(JSON.parse(stored))
  } catch {
    error('user_info', 'the stored user is not readable')
  }
}

/** What the service has taken shows at once, also when it can't be asked again for a while. */
export function noteProfileChange(change: Partial<Pick<UserInfo, 'nickname' | 'avatar'>>) {
  Object.assign(userInfo, change)
  writeStorage(
    'info',
    JSON.stringify({ ...coerceObject(parseJson(storedText('info'))), ...change }),
  )
}

function signIn(profile: unknown) {
  Object.assign(userInfo, readProfile(profile), { isLogin: true })
}
