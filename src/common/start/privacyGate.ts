import { computed, ref } from 'vue'
import { getPrivacySetting, onPrivacyChange } from '@/platform/privacy'
import { appInfo } from '@/platform/system'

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
  if (!setting) privacyError.value = '暂时无法确认协议状态，请重试'
}

export function grantPrivacy() {
  stopListening()
  privacyStatus.value = 'authorized'
  privacyError.value = ''
  const next = continuation
  continuation = undefined
  next?.()
}
