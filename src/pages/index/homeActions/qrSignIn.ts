/*
 * Scans a code, asks the service which device shows it, and sends the user's decision about that
 * device. `start` leads through `readCode` and `ask` to `state.device`; `submit` works only once
 * that is set. Both requests pass through `send`, and answers that bring no success go to
 * `explain`, which decides whether the user may try again. `current` ties an answer to its
 * request: `reset` clears it, so whatever arrives later is ignored. A change of space or the end
 * of the scope resets everything.
 */
import { onScopeDispose, reactive, toRefs, watch } from 'vue'
import { impersonation } from '@/common/account/impersonationSession'
import {
  parseQrSignInDevice,
  parseQrSignInLink,
  requestQrSignIn,
  type QrSignInAction,
  type QrSignInAnswer,
  type QrSignInDevice,
  type QrSignInTicket,
} from '@/common/account/qrSignIn'
import { currentEnv, hostFor } from '@/common/hosts'
import { currentLocale } from '@/common/i18n'
import { selectQrSignInTexts, type QrSignInTexts } from '@/common/i18n/qrSignInTexts'
import { coerceObject } from '@/common/json'
import { currentRegion } from '@/common/region'
import { showAppToast } from '@/common/toast'
import { scanCode } from '@/platform/choosers/scanCode'
import { asFailure } from '@/platform/failure'
import { logFor } from '@/platform/log'
import { isConnected } from '@/platform/plugins/ts-networkInfo'
import { requestCameraPermission } from '@/platform/plugins/ts-utils'
import { spaceIdentity } from '@/store/spaceIdentity'
import { userInfo } from '@/store/userInfo'
import { storedUserToken } from '@/store/workspaceSession'

const { warn } = logFor('pages/index/qrSignIn')

interface Home {
  /** It is in front, and no dialog lies over it. */
  pageVisible: () => boolean
  openLogin: () => void
  cameraDenied: () => void
}

/** A code that was read, until its reader has decided. */
interface QrRequest {
  ticket: QrSignInTicket
  /** Of the login, whatever the space is. */
  token: string
  /**
   * Kept from the first request, so that the decision goes to the same server with the same token.
   */
  apiBase: string
}

/** Signs the user in on another device, whose code they scan. */
export function createQrSignInController({ pageVisible, openLogin, cameraDenied }: Home) {
  const state = reactive({
    /** The service offers it. */
    available: true,
    /** Asks to be signed in. */
    device: null as QrSignInDevice | null,
    busy: false,
  })
  let isScanning = false
  let current: QrRequest | undefined
  /** By `performance.now()`: a clock that is set back lets nobody wait for it. */
  let nextRequestAt = 0
  // The host that has turned this feature down; `onPageShow` compares it with the present one.
  let disabledAt = ''

  const tell = (feedback: keyof QrSignInTexts['feedback']) =>
    showAppToast({ title: selectQrSignInTexts(currentLocale()).feedback[feedback] })

  function reset() {
    current = undefined
    Object.assign(state, { device: null, busy: false })
  }

  function mayAsk(): boolean {
    if (performance.now() < nextRequestAt) tell('rateLimited')
    else if (!isConnected()) tell('offline')
    else return true
    return false
  }

  const isSignedIn = () => storedUserToken() !== '' && userInfo.isLogin && userInfo.user_id !== ''

  async function start() {
    // A device that still waits for a decision blocks a new scan, as does a scan or request under
    // way.
    if (!state.available || isScanning || state.busy || state.device || !pageVisible()) return
    if (!isSignedIn()) return openLogin()
    if (!mayAsk()) return
    // Set before the first wait, so a second tap can't open another scanner.
    isScanning = true
    const owner = spaceIdentity()
    const text = await readCode()
    isScanning = false
    if (!text || !pageVisible()) return
    const ticket = parseQrSignInLink(text)
    // The space may have changed while the scanner was open. The watcher below is silent then, as
    // there is no device yet, so it is told here.
    if (owner !== spaceIdentity()) tell('identityChanged')
    else if (!ticket) tell('invalid')
    else await ask(ticket)
  }

  /** "" when there is none; the user knows why. */
  async function readCode(): Promise<string> {
    if (!(await requestCameraPermission())) {
      cameraDenied()
      return ''
    }
    try {
      return await scanCode()
    } catch (reason) {
      warn('no scanner:', asFailure(reason).errMsg)
      tell('scannerFailed')
      return ''
    }
  }

  /** Tells the service who has read the code, and learns whose it is. */
  async function ask(ticket: QrSignInTicket) {
    // Has to match what the link carries. A code with region `cn` that is read in an app outside
    // the mainland ends with `deployment`, before any request is sent.
    const region = currentRegion() === 'mainland' ? 'cn' : 'hk'
    const environment = currentEnv() === 'prod' ? 'prod' : 'test'
    if (ticket.region !== region || ticket.environment !== environment) return tell('deployment')
    if (impersonation.value) return tell('accountUnavailable')
    // Asked again, since the connection may have been lost during the scan.
    if (!mayAsk()) return
    current = { ticket, token: storedUserToken(), apiBase: hostFor('api') }
    const answer = await send(current)
    if (!answer) return
    state.device = answer.code === 200 ? parseQrSignInDevice(answer.data) : null
    if (state.device) return
    reset()
    explain(answer)
  }

  async function submit(action: QrSignInAction) {
    if (state.busy || !state.device || !current || !mayAsk()) return
    const answer = await send(current, action)
    if (!answer) return
    const status = action === 'confirm' ? 'confirmed' : 'cancelled'
    // The service has to name the decision it has carried out; a 200 with another status counts as
    // a failure.
    if (answer.code === 200 && coerceObject(answer.data).status === status) {
      reset()
      tell(status)
    } else explain(answer)
  }

  /** Null: nobody waits for the answer any more. */
  async function send(asked: QrRequest, action?: QrSignInAction): Promise<QrSignInAnswer | null> {
    const { apiBase, token, ticket } = asked
    state.busy = true
    const answer = await requestQrSignIn(apiBase, token, ticket, currentLocale(), action)
    // Leaves `busy` alone: `reset` has cleared it already, and a newer request may have set it
    // again.
    if (current !== asked) return null
    state.busy = false
    return answer
  }

  /** What the user can try again leaves the sheet open. */
  function explain({ code, data, retryAfter }: QrSignInAnswer) {
    const { error } = coerceObject(data)
    if (code === 429 || error === 'QR_RATE_LIMITED') {
      // Seconds become milliseconds: a `retryAfter` of 30 blocks requests for the next 30000 ms.
      nextRequestAt = performance.now() + retryAfter * 1000
      return tell('rateLimited')
    }
    // Returns before the reset, so after a failed `submit` the device and `current` stay and the
    // user can decide again.
    if (code === 0 || code >= 500) return tell('retry')
    reset()
    // A 404 that names an error is judged by the cases below instead.
    if (error === 'QR_DISABLED' || (code === 404 && typeof error !== 'string')) {
      disabledAt = hostFor('api')
      state.available = false
      tell('disabled')
    } else if (error === 'QR_PERSONAL_LOGIN_REQUIRED' || code === 401) {
      tell('loginAgain')
      openLogin()
    } else if (error === 'QR_ACCOUNT_UNAVAILABLE') tell('accountUnavailable')
    else if (error === 'QR_DEPLOYMENT_MISMATCH') tell('deployment')
    else if (error === 'QR_EXPIRED' || code === 410) tell('expired')
    else if (error === 'QR_STATE_CONFLICT' || code === 409) tell('conflict')
    else tell('invalid')
  }

  // Another server may offer it.
  function onPageShow() {
    if (!disabledAt || disabledAt === hostFor('api')) return
    disabledAt = ''
    // The wait was imposed by the former host, so it ends with it.
    nextRequestAt = 0
    state.available = true
  }

  // Runs within the change itself, so no answer for the old space can slip in before the reset.
  // The message comes first because `reset` clears the device it depends on.
  watch(
    spaceIdentity,
    () => {
      if (state.device) tell('identityChanged')
      reset()
    },
    { flush: 'sync' },
  )
  onScopeDispose(reset)

  return { ...toRefs(state), start, submit, onPageShow, leave: reset }
}
