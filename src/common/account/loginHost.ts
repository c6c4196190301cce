import { ref } from 'vue'
import { pageUrl } from '@/platform/pages/address'
import { isTopPage, openPage, openPages } from '@/platform/pages/pages'
import { hideLoading } from '@/platform/surfaces/loading'
import { userInfo } from '@/store/userInfo'
import { getUserInfo } from '@/store/userStore'
import { latestRun } from '../latestRun'
import { enterTeamAgain } from '../team/teamSpaces'

/** The login popup that pages share: each of them has one, and at most one of these shows. */
export const loginPopupVisible = ref(false)
/** The page whose popup shows, without a leading "/"; "" for none. */
export const loginPopupRoute = ref('')
export const loginRedirectUrl = ref('')
/** "reLaunch": the login closes every page and opens the redirect URL. */
export const loginSuccessAction = ref<'' | 'reLaunch'>('')
/** Grows with every request, also while the popup is there. */
export const loginPopupOpenCount = ref(0)
/** Another app or a phone number to confirm holds the login up. */
export const loginBusy = ref(false)

/** The pages that have a login popup. From others, the login is a page of its own. */
const loginPopupHostRoutes = [
  'pages/index/index',
  'pages/recording/index',
  'pages/export/index',
  'pages/detail/index',
  'pages/search/index',
  'pages/folder/detail',
  'pages/keywords/index',
]

/** Asks for a login that comes back to `redirectUrl`. */
export function openLogin(redirectUrl: string) {
  void whenSignedOut(() => {
    if (loginPopupHostRoutes.some(isTopPage)) requestPopup(redirectUrl, '', topRoute())
    else if (!isTopPage('pages/login/index')) void openLoginPage(redirectUrl)
  })
}

/** Shows the popup of the page `hostRoute`, by default the one on top. */
export function showLoginPopup(
  redirectUrl: string,
  successAction: '' | 'reLaunch' = '',
  hostRoute = '',
) {
  void whenSignedOut(() => requestPopup(redirectUrl, successAction, hostRoute || topRoute()))
}

export function hideLoginPopup() {
  loginPopupVisible.value = false
}

/** For a login outside of the shared popup, which then stays hidden on all pages. */
export function setLoginPopupVisible(visible: boolean) {
  if (visible) loginPopupRoute.value = ''
  loginPopupVisible.value = visible
}

/** Pages bind it to the `update:visible` of their popup. */
export function onLoginPopupVisibility(visible: boolean) {
  if (!visible) hideLoginPopup()
}

/** Ends the waiting state of a login that another app took over. */
export function hideLoginBusy() {
  if (!loginBusy.value) return
  loginBusy.value = false
  hideLoading()
}

const checks = latestRun()

/**
 * Who is asked to sign in while signed in was refused something: then the service tells whether the
 * login itself has ended, or only the way into the team.
 */
async function whenSignedOut(ask: () => void) {
  const isLatest = checks.start()
  if (userInfo.isLogin) {
    await getUserInfo().catch(() => {})
    if (!isLatest()) return
  }
  if (userInfo.isLogin) void enterTeamAgain()
  else ask()
}

function requestPopup(redirectUrl: string, successAction: '' | 'reLaunch', hostRoute: string) {
  loginPopupRoute.value = hostRoute
  loginRedirectUrl.value = redirectUrl
  loginSuccessAction.value = successAction
  loginPopupVisible.value = true
  loginPopupOpenCount.value++
}

async function openLoginPage(redirectUrl: string) {
  setLoginPopupVisible(true)
  const url = pageUrl('/pages/login/index', { redirect_url: redirectUrl })
  if (!(await openPage(url, { animation: 'none' }))) setLoginPopupVisible(false)
}

function topRoute() {
  return openPages().at(-1)?.route ?? ''
}
