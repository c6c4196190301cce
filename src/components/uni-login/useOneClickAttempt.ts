import { ref } from 'vue'
import type { LoginPopup } from '@/common/account/loginPopup'

/** The carrier's own page, which signs in with the phone's number. Until there is one, nothing covers the sheet. */
export function useOneClickAttempt(_popup: LoginPopup) {
  const isCovering = ref(false)
  return { isCovering, startOneClickAttempt() {}, endOneClickAttempt() {} }
}
