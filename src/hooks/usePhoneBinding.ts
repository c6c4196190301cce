/*
 * Leads from a ticket to a login in two steps: `send` has a code sent to the number, and `submit`
 * exchanges ticket, number and code for a token, which goes to `bound`. Both requests go through
 * `run` of the code exchange, whose recipient, countdown and busy state are handed on; a step that
 * gets no answer from it ends silently. A new ticket stops what is going on and empties the form.
 */
import { computed, ref, watch } from 'vue'
import { sendPhoneCode } from '@/common/account/accountApi'
import { defaultAreaCode, isCode, isPhoneNumber } from '@/common/account/codeAddress'
import {
  errorFieldText,
  mapOAuthErrorCode,
  oauthErrorTextKey,
  type OAuthProvider,
} from '@/common/account/oauthErrors'
import { translate } from '@/common/i18n'
import { apiRequest, type ApiResponse } from '@/common/request'
import { readPhoneCode, readTokenLogin } from '@/common/types/signIn'
import { useCodeExchange } from './useCodeExchange'

interface Binding {
  provider: () => OAuthProvider
  /** Of the login that lacks a phone number; "" while there is none. */
  ticket: () => string
  bound: (token: string) => void
  expired: () => void
}

/** Completes a login through another company with a phone number, which a code confirms. */
export function usePhoneBinding({ provider, ticket, bound, expired }: Binding) {
  const phone = ref('')
  const code = ref('')
  const error = ref('')
  const exchange = useCodeExchange(() => phone.value, code)
  const { codeRecipient, seconds, busy, isFree: canSend, codeSent, run } = exchange

  const startOver = (current: string) => {
    exchange.stop()
    // What is on the screen stays there while the sheet leaves.
    if (!current) return
    phone.value = ''
    error.value = ''
    exchange.back()
  }
  // Sync, so that a request of the former login is stopped at once, before its answer can be taken
  // for the new one.
  watch(ticket, startOver, { flush: 'sync' })
  watch(phone, () => (error.value = ''))
  watch(code, (digits) => {
    // Emptied by a way back, which has something to tell.
    if (digits) error.value = ''
  })

  const canSubmit = computed(() => {
    // A number edited after its code went out no longer equals the recipient, so that code cannot
    // be submitted for it.
    const isForNumber = isPhoneNumber(phone.value) && phone.value === codeRecipient.value
    return ticket() !== '' && isForNumber && isCode(code.value) && !busy.value
  })

  async function send() {
    if (!ticket() || !canSend.value) return
    // Kept from before the wait, as the field may change while the code is being sent.
    const to = phone.value
    error.value = isPhoneNumber(to) ? '' : translate('login.phoneBinding.invalidPhone')
    // `resume` is tried only while there is no recipient; from the code step, a new code is
    // requested.
    if (error.value || (!codeRecipient.value && exchange.resume())) return

    const answer = await run('sending', () =>
      sendPhoneCode({ phone: to, area_code: defaultAreaCode }),
    )
    if (!answer) return
    const { retry_after: wait } = readPhoneCode(answer.data)
    if (answer.code === 200) return codeSent(to, wait)
    // 429 stands for too many requests: the wait is taken over as after a success, but the refusal
    // is told as well.
    if (answer.code === 429) codeSent(to, wait)
    error.value = failureText(answer)
  }

  async function submit() {
    if (!canSubmit.value) return
    error.value = ''
    const data = {
      bind_ticket: ticket(),
      area_code: defaultAreaCode,
      phone: codeRecipient.value,
      code: code.value,
    }
    const url = `api/auth/${provider()}/phone/bind`
    const header = { locale: 'zh-CN' }
    const answer = await run('submitting', () => apiRequest({ url, method: 'POST', header, data }))
    if (!answer) return
    const { token } = readTokenLogin(answer.data)
    // A 200 without a token is no login; it falls through to the general failure text.
    if (answer.code === 200 && token) return bound(token)
    const reason = mapOAuthErrorCode(errorFieldText(answer.data))
    if (reason === 'expired') return expired()
    if (reason === 'phone-invalid') exchange.back()
    error.value = failureText(answer)
  }

  function failureText({ code: status, message, data }: ApiResponse): string {
    const refusal = errorFieldText(data)
    if (refusal) return translate(oauthErrorTextKey(provider(), mapOAuthErrorCode(refusal)))
    const isRefused = status > 0 && status !== 200
    return (isRefused && message) || translate('login.phoneBinding.requestFailed')
  }

  function backToPhone() {
    if (busy.value) return
    error.value = ''
    exchange.back()
  }

  return {
    phone,
    code,
    codeRecipient,
    seconds,
    busy,
    error,
    canSend,
    canSubmit,
    send,
    submit,
    backToPhone,
  }
}
