import { isPageOpening, isTopPage, restartAt } from '@/platform/pages/pages'
import { hideLoading } from '@/platform/surfaces/loading'
import { writeStorage } from '@/platform/storage'
import { sleep } from '@/platform/sleep'
import { recordingStatus } from '@/store/recording/recordingState'
import { cloudListFilter, initUserList } from '@/store/userListStore'
import { userInfo } from '@/store/userInfo'
import { getUserInfo, redirectToProfileSurvey, updatePushClientId } from '@/store/userStore'
import { translate } from '../i18n'
import { parseTime } from '../time'
import { showAppToast } from '../toast'
import { trackClick } from '../tracking/tracking'
import type { LoginMethod } from './loginPopup'

interface Destination {
  redirectUrl: string
  /** "reLaunch": every page closes, and the redirect URL opens. */
  successAction: string
}

/** What follows every login. */
export function welcomeUser(method: LoginMethod, destination: Destination) {
  void loadUser(destination)
  const by = method === 'email' ? 'login.emailLogin' : 'login.phoneLogin'
  showAppToast({ title: translate(`${by}.loginSuccess`) })
  writeStorage('lastLogin', method)
  trackClick(`登录完成_${method}`, { page_model: 20 })
}

async function loadUser(destination: Destination) {
  const { token } = userInfo
  try {
    const { has_profile: isSurveyDue } = await getUserInfo()
    if (userInfo.token === token) {
      leadOn(isSurveyDue, destination)
      cloudListFilter.value = 'all'
      void initUserList()
      void settleIn(token)
    }
  } catch {
    // The app's start asks for a missing profile again.
  }
  hideLoading()
}

/** Nobody is taken away from a recording that runs. */
function leadOn(isSurveyDue: boolean, { redirectUrl, successAction }: Destination) {
  if (recordingStatus.value !== 'idle') return
  if (isSurveyDue && !isReading(successAction)) redirectToProfileSurvey(redirectUrl)
  else if (successAction === 'reLaunch' && redirectUrl) void restartAt(redirectUrl)
}

/** Who signed in on a page, such as that of a linked record, stays there. The survey comes another day. */
function isReading(successAction: string) {
  const isAtEntry = ['pages/index/index', 'pages/login/index'].some(isTopPage)
  return successAction !== 'reLaunch' && (!isAtEntry || isPageOpening())
}

async function settleIn(token: string) {
  await sleep(1000)
  if (userInfo.token !== token) return
  const [created, updated] = [userInfo.created_at, userInfo.updated_at].map(parseTime)
  const age = created && updated ? updated - created : -1
  if (age >= 0 && age < 100_000) trackClick('新用户注册', { page_model: 1186 })
  await sleep(300)
  if (userInfo.token === token) void updatePushClientId()
}
