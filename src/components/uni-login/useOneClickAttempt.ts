/*
 * Runs one sign-in attempt at a time through the carrier's page: wait for its preparation,
 * initialise the SDK if that has not succeeded yet, open the page, trade the carrier's token and
 * hand the result to the popup. The object in `current` serves as a ticket. Callbacks and the
 * steps after a wait compare their own attempt with it and drop out once it has been ended or
 * replaced. A failure ends the attempt and records a page view for the phone form.
 */
import { nextTick, ref } from 'vue'
import { loginBusy } from '@/common/account/loginHost'
import type { LoginPopup } from '@/common/account/loginPopup'
import { isOneClickPreparing, tradeCarrierToken } from '@/common/account/oneClickLogin'
import { translate } from '@/common/i18n'
import { trackPageView } from '@/common/tracking/tracking'
import { vendorSettings } from '@/config/settings'
import { ShanYanSDKModule, type CarrierResult } from '@/platform/plugins/cl-shanyan'
import { sleep } from '@/platform/sleep'
import { hideLoading, showLoading } from '@/platform/surfaces/loading'
import { userInfo } from '@/store/userInfo'
import { carrierPageConfiguration, otherLoginWidgetId } from './carrierPage'

interface OneClickAttempt {
  /** The carrier's page was asked for. */
  authRequested: boolean
  /** What the waiting sign is up for. */
  loading: '' | 'opening' | 'exchanging'
  openTimeout: number
}

/**
 * The carrier's own page, which signs in with the phone's number. It covers the sheet; whatever goes
 * wrong with it leaves the user with the sheet's form for a code by phone.
 */
export function useOneClickAttempt(popup: LoginPopup) {
  const sdk = new ShanYanSDKModule()
  let isInitialized = false
  let current: OneClickAttempt | undefined
  const isCovering = ref(false)

  function startOneClickAttempt() {
    if (!popup.isActive.value || popup.region.value !== 'mainland' || userInfo.isLogin) return
    if (current || loginBusy.value) return
    // The callback may name `attempt` before its declaration because it runs only after this
    // function has finished. The ten seconds also cover the wait for preparation and the SDK's
    // initialisation.
    const openTimeout = setTimeout(() => failOneClickAttempt(attempt), 10_000)
    const attempt: OneClickAttempt = { authRequested: false, loading: 'opening', openTimeout }
    current = attempt
    isCovering.value = true
    showLoading()
    void nextTick(() => prepareOneClickAuth(attempt))
  }

  async function prepareOneClickAuth(attempt: OneClickAttempt) {
    // Polls at most six times, so up to about three seconds, and then goes on even if the
    // preparation is still running.
    for (let wait = 0; wait < 6 && isOneClickPreparing(); wait++) await sleep(500)
    if (attempt !== current) return
    if (isInitialized) {
      openOneClickAuth(attempt)
      return
    }
    void sdk.initWithAppId(vendorSettings.oneClickAppId, ({ code }) => {
      if (attempt !== current) return
      // Kept across attempts: after a success the next one opens the page directly, after a
      // failure it initialises again.
      isInitialized = code === 1000
      if (isInitialized) openOneClickAuth(attempt)
      else failOneClickAttempt(attempt)
    })
  }

  function openOneClickAuth(attempt: OneClickAttempt) {
    attempt.authRequested = true
    sdk.setCallEventUIBlock((widgetId) => {
      if (attempt !== current || widgetId !== otherLoginWidgetId) return
      // `false` skips the `finishAuthActivity` call; the rest of the clean-up is the same as for
      // any other ending.
      endOneClickAttempt(false)
      trackPhoneForm()
    })
    void sdk.quickAuthLoginWithConfigure(
      carrierPageConfiguration(popup.isAgreed.value),
      (opened) => pageOpened(attempt, opened),
      (result) => void pageEnded(attempt, result),
    )
  }

  function pageOpened(attempt: OneClickAttempt, { code }: CarrierResult) {
    if (attempt !== current || attempt.loading === 'exchanging') return
    clearTimeout(attempt.openTimeout)
    if (code !== 1000) {
      failOneClickAttempt(attempt)
      return
    }
    attempt.loading = ''
    hideLoading()
  }

  async function pageEnded(attempt: OneClickAttempt, { code, data }: CarrierResult) {
    if (attempt !== current || attempt.loading === 'exchanging') return
    if (code === 1011) {
      // With this flag down, ending the attempt later makes no `finishAuthActivity` call.
      attempt.authRequested = false
      popup.closeLogin()
      return
    }
    if (code !== 1000 || !data?.token) {
      failOneClickAttempt(attempt)
      return
    }
    clearTimeout(attempt.openTimeout)
    // Who logs in on the carrier's page has agreed there.
    if (!popup.isAgreed.value) popup.setAgreed(true)
    showLoading({ title: translate('public.requestLoading') })
    // From here both page callbacks return early, so a second answer cannot start another exchange
    // or take down the waiting sign.
    attempt.loading = 'exchanging'

    const token = await tradeCarrierToken(data.token)
    if (attempt !== current) return
    if (!token) {
      failOneClickAttempt(attempt)
      return
    }
    // The waiting sign stays until the user is loaded.
    attempt.loading = ''
    endOneClickAttempt()
    await popup.finishLogin(token, 'shanyan')
  }

  function endOneClickAttempt(closePage = true) {
    if (!current) return
    const { authRequested, loading, openTimeout } = current
    // Cleared before the clean-up, so anything the SDK reports from now on finds its attempt
    // outdated. A second call returns at the top.
    current = undefined
    clearTimeout(openTimeout)
    isCovering.value = false
    if (loading) hideLoading()
    if (closePage && authRequested) sdk.finishAuthActivity()
  }

  function failOneClickAttempt(attempt: OneClickAttempt) {
    if (attempt !== current) return
    endOneClickAttempt()
    trackPhoneForm()
  }

  return { isCovering, startOneClickAttempt, endOneClickAttempt }
}

function trackPhoneForm() {
  trackPageView('手机登录', { page_model: 10000010 })
}
