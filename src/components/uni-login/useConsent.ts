import { ref, type Ref } from 'vue'
import type { ConsentAction } from '@/common/account/loginPopup'
import { loginBusy } from '@/common/account/loginHost'
import type { Region } from '@/config/hosts'
import { hideKeyboard } from '@/platform/keyboard'
import { readStorage, writeStorage } from '@/platform/storage'
import { userInfo } from '@/store/userInfo'
import type LoginAgreementConfirm from './login-agreement-confirm.vue'

const storageKey = 'login_agreement_checked'

interface Popup {
  isActive: Readonly<Ref<boolean>>
  /** Does what waited for the consent. */
  run: (action: ConsentAction) => void
  dialog: Readonly<Ref<InstanceType<typeof LoginAgreementConfirm> | null>>
}

/** Asks for the consent to the terms before the first action that needs it. */
export function useConsent({ isActive, run, dialog }: Popup) {
  const isAgreed = ref(false)
  const isAsking = ref(false)
  let waitingAction: ConsentAction | undefined
  let waiting: (() => void)[] = []

  /** Outside of the mainland, who signs in agrees by doing so, until they say otherwise. */
  function readConsent(region: Region) {
    const stored = readStorage(storageKey)
    isAgreed.value = region === 'international' || stored === true || stored === '1'
  }

  function setAgreed(isTicked: boolean) {
    isAgreed.value = isTicked
    writeStorage(storageKey, isTicked)
  }

  function requireAgreement(action: ConsentAction): boolean {
    if (loginBusy.value || isAsking.value) return false
    if (isAgreed.value) return true
    waitingAction = action
    isAsking.value = true
    hideKeyboard()
    dialog.value?.open()
    return false
  }

  function agreed() {
    const action = waitingAction
    ended()
    if (!action || !isActive.value || userInfo.isLogin) return
    setAgreed(true)
    run(action)
  }

  function ended() {
    waitingAction = undefined
    isAsking.value = false
    for (const resolve of waiting) resolve()
    waiting = []
  }

  /** Takes the question back; settles when it has left the screen. */
  function stopAsking(): Promise<void> {
    if (!isAsking.value) return Promise.resolve()
    waitingAction = undefined
    dialog.value?.close()
    return new Promise((resolve) => waiting.push(resolve))
  }

  return { isAgreed, readConsent, setAgreed, requireAgreement, agreed, rejected: ended, stopAsking }
}
