import { computed, ref } from 'vue'
import { getPrivacySetting, onPrivacyChange } from '@/platform/privacy'
import { appInfo } from '@/platform/system'
import { systemText } from '@/platform/systemTexts'
import type { Text } from '@/texts'

/** "pending": the user is asked. */
export const privacyStatus = ref<'checking' | 'pending' | 'authorized'>(
  requiresPrivacyConsent() ? 'checking' : 'authorized',
)

/** Content, requests and everything else of the start wait for this. */
export const privacyAuthorized = computed(() => privacyStatus.value === 'authorized')

/** Why the user is asked although they may have agreed before. */
export const privacyError = ref('')

let continuation: (() => void) | undefined
let stopListening = () => {}

/** That store asks for the consent itself. */
export function requiresPrivacyConsent(): boolean {
  return appInfo().channel !== 'google'
}

/** Arms the gate: `next` runs once, as soon as there is consent. */
export function passPrivacyGate(next: () => void) {
  stopListening()
  continuation = next
  privacyError.value = ''
  if (!requiresPrivacyConsent()) {
    grantPrivacy()
    return
  }
  privacyStatus.value = 'checking'
  stopListening = onPrivacyChange(({ needAuthorization }) => needAuthorization || grantPrivacy())
  void checkPrivacySetting()
}

export async function checkPrivacySetting() {
  privacyError.value = ''
  const setting = await getPrivacySetting().catch(() => undefined)
  if (setting && !setting.needAuthorization) grantPrivacy()
  // The user may also have agreed since the question was sent.
  if (privacyAuthorized.value) return
  privacyStatus.value = 'pending'
  if (!setting) privacyError.value = systemText(notConfirmed)
}

const notConfirmed: Text = [
  '暂时无法确认协议状态，请重试',
  '暫時無法確認您是否已同意，請再試一次',
  'We couldn’t check whether you have agreed. Please try again.',
  '同意の状態を確認できませんでした。もう一度お試しください。',
]

export function grantPrivacy() {
  stopListening()
  privacyStatus.value = 'authorized'
  privacyError.value = ''
  const next = continuation
  continuation = undefined
  next?.()
}
