/*
 * Leads a login from the choice of a method to the token. The typed account becomes a tidy
 * address; `send` requests a code for it and opens the entry, and `submit` returns the code to the
 * service and passes the token to `finish`. The exchange underneath keeps the waits and lets one
 * request run at a time. `select` has to come first, since nothing is sent without a method.
 */
import { computed, ref } from 'vue'
import {
  defaultAreaCode,
  isCode,
  isEmailAddress,
  isPhoneNumber,
} from '@/common/account/codeAddress'
import { failureText } from '@/common/failureText'
import { translate } from '@/common/i18n'
import { sendPhoneCode } from '@/common/account/accountApi'
import { apiRequest, type ApiResponse } from '@/common/request'
import { showAppToast } from '@/common/toast'
import { readPhoneCode, readTokenLogin } from '@/common/types/signIn'
import { isConnected } from '@/platform/plugins/ts-networkInfo'
import { userInfo } from '@/store/userInfo'
import { useCodeExchange } from './useCodeExchange'

export type CodeMethod = 'phone' | 'email'

/** Signs in with a one-time code; `finish` gets the login token. */
export function useCodeLogin(finish: (token: string, method: CodeMethod) => void) {
  const method = ref<CodeMethod | ''>('')
  const account = ref('')
  const code = ref('')

  const address = computed(() => {
    const text = account.value.trim()
    return method.value === 'email' ? text.toLowerCase() : text
  })
  /** A login that ended another way, or a popup that closed, wants no answer any more. */
  const exchange = useCodeExchange(
    () => address.value,
    code,
    () => userInfo.isLogin,
  )
  const { codeRecipient, seconds, busy, isFree, codeSent, run } = exchange

  const isAddress = computed(() =>
    method.value === 'email' ? isEmailAddress(address.value) : isPhoneNumber(address.value),
  )
  const canSend = computed(() => isAddress.value && isFree.value)
  // A code belongs to the address it went to: once the account is edited, it can't be submitted.
  const canSubmit = computed(
    () =>
      isAddress.value && isCode(code.value) && !busy.value && codeRecipient.value === address.value,
  )

  async function send() {
    if (!method.value || !canSend.value || userInfo.isLogin) return
    // After a step back, a wait that still runs means that a code is out: the entry opens again
    // and nothing is requested. At 0 seconds this falls through to a new request.
    if (!codeRecipient.value && exchange.resume()) return
    if (!isConnected()) return tellNoAnswer()

    // Kept from before the request, as the field may change while it runs and the wait has to
    // count for the address that was asked for.
    const to = address.value
    const answer = await run('sending', () => requestCode(method.value, to))
    if (!answer) return
    if (answer.code === 200) return codeSent(to, 60)
    // No return here: the entry opens for the earlier code, and the user is still told why no new
    // one came.
    if (answer.code === 429) codeSent(to, readPhoneCode(answer.data).retry_after)
    tellFailure(answer)
  }

  async function submit() {
    if (!method.value || !canSubmit.value || userInfo.isLogin) return
    if (!isConnected()) {
      code.value = ''
      return tellNoAnswer()
    }
    const by = method.value
    const answer = await run('submitting', () => signIn(by, codeRecipient.value, code.value))
    if (!answer) return
    const { token } = readTokenLogin(answer.data)
    // A 200 without a token is a failure too, and the code has to be typed again.
    if (answer.code === 200 && token) return finish(token, by)
    code.value = ''
    tellFailure(answer)
  }

  function tellFailure(answer: ApiResponse) {
    const fallback = method.value === 'email' ? 'login.emailLogin' : 'login.phoneLogin'
    showAppToast({ title: failureText(answer) || translate(`${fallback}.loginFail`) })
  }

  function select(next: CodeMethod | '') {
    // Stopping comes first, so that a late answer for the old method can't open the entry under
    // the new one. It also drops all waits, which `backToAccount` keeps.
    exchange.stop()
    method.value = next
    account.value = ''
    exchange.back()
  }

  function backToAccount() {
    if (!busy.value) exchange.back()
  }

  return {
    method,
    account,
    code,
    codeRecipient,
    seconds,
    busy,
    canSend,
    canSubmit,
    select,
    cancel: exchange.stop,
    send,
    submit,
    backToAccount,
  }
}

function tellNoAnswer() {
  showAppToast({ title: translate('login.phoneBinding.requestFailed') })
}

function requestCode(method: CodeMethod | '', to: string) {
  if (method === 'phone') return sendPhoneCode({ phone: to, area_code: defaultAreaCode })
  return apiRequest({ url: 'api/auth/email/send', method: 'POST', data: { email: to } })
}

function signIn(method: CodeMethod, to: string, code: string) {
  if (method === 'email') {
    const data = { email: to, code }
    return apiRequest({ url: 'api/auth/email/verify', method: 'POST', data })
  }
  return apiRequest({
    url: 'api/auth/phone/login',
    method: 'POST',
    header: { locale: 'zh-CN' },
    data: { phone: to, code, area_code: defaultAreaCode },
  })
}
