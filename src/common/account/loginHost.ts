import { pageUrl } from '@/platform/pages/address'
import { isTopPage, openPage } from '@/platform/pages/pages'
import { userInfo } from '@/store/userInfo'

/** Asks for a login that comes back to the page of this address, unless the user is asked already. */
export function openLogin(redirectUrl: string) {
  if (userInfo.isLogin || isTopPage('pages/login/index')) return
  void openPage(pageUrl('/pages/login/index', { redirect_url: redirectUrl }), { animation: 'none' })
}

/** Ends the waiting state of a login that another app took over. */
export function hideLoginBusy() {}
