import { computed, onUnmounted, ref } from 'vue'
import {
  defaultAreaCode,
  isCode,
  isEmailAddress,
  isPhoneNumber,
} from '@/common/account/codeAddress'
import { failureText } from '@/common/failureText'
import { translate } from '@/common/i18n'
import { latestRun } from '@/common/latestRun'
import { sendPhoneCode } from '@/common/account/accountApi'
import { apiRequest, type ApiResponse } from '@/common/request'
import { showAppToast } from '@/common/toast'
import { readPhoneCode, readTokenLogin } from '@/common/types/signIn'
import { isConnected } from '@/platform/plugins/ts-networkInfo'
import { userInfo } from '@/store/userInfo'
import { useCodeCooldown } from './useCodeCooldown'

export type CodeMethod = 'phone' | 'email'

/** Signs in with a one-time code; `finish` gets the login token. */
export function useCodeLogin(finish: (token: string, method: CodeMethod) => void) {
  const method = ref<CodeMethod | ''>('')
  const account = ref('')
  const code = ref('')
  const busy = ref<'' | 'sending' | 'submitting'>('')

  const address = computed(() => {
    const text = account.value.trim()
    return method.value === 'email' ? text.toLowerCase() : text
  })
  const cooldown = useCodeCooldown(() => address.value, code)
  const { codeRecipient, seconds, codeSent } = cooldown

  const isAddress = computed(() =>
    method.value === 'email' ? isEmailAddress(address.value) : isPhoneNumber(address.value),
  )
  const canSend = computed(() => {
    const isFree = seconds.value === 0 || !codeRecipient.value
    return isAddress.value && !busy.value && isFree
  })
  const canSubmit = computed(
    () =>
      isAddress.value && isCode(code.value) && !busy.value && codeRecipient.value === address.value,
  )

  /** A login that ended another way, or a popup that closed, wants no answer any more. */
  const runs = latestRun(() => userInfo.isLogin)

  async function send() {
    if (!method.value || !canSend.value || userInfo.isLogin) return
    if (!codeRecipient.value && cooldown.resume()) return
    if (!isConnected()) return tellNoAnswer()

    const to = address.value
    const answer = await run('sending', () => requestCode(method.value, to))
    if (!answer) return
    if (answer.code === 200) return codeSent(to, 60)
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
    if (answer.code === 200 && token) return finish(token, by)
    code.value = ''
    tellFailure(answer)
  }

  /** Answers nothing when the answer came too late. */
  async function run(doing: 'sending' | 'submitting', request: () => Promise<ApiResponse>) {
    const isCurrent = runs.start()
    busy.value = doing
    const answer = await request()
    if (!isCurrent()) return undefined
    busy.value = ''
    return answer
  }

  function tellFailure(answer: ApiResponse) {
    const fallback = method.value === 'email' ? 'login.emailLogin' : 'login.phoneLogin'
    showAppToast({ title: failureText(answer) || translate(`${fallback}.loginFail`) })
  }

  function cancel() {
    runs.cancel()
    cooldown.clearCooldowns()
    busy.value = ''
  }
  onUnmounted(cancel)

  function select(next: CodeMethod | '') {
    cancel()
    method.value = next
    account.value = ''
    cooldown.back()
  }

  function backToAccount() {
    if (!busy.value) cooldown.back()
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
    cancel,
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
