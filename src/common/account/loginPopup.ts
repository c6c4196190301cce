import type { Ref } from 'vue'
import type { Region } from '@/config/hosts'

export type LoginMethod = 'phone' | 'email' | 'google' | 'weixin' | 'shanyan'

/** What waits until the user has agreed to the terms. */
export type ConsentAction = 'google' | 'weixin' | 'send-code' | 'submit-code'

/** What a way to sign in sees of the popup that offers it. */
export interface LoginPopup {
  /** The sheet is open and takes input. */
  isActive: Readonly<Ref<boolean>>
  region: Readonly<Ref<Region>>
  /** The user has agreed to the terms and the privacy policy. */
  isAgreed: Readonly<Ref<boolean>>
  /** Agrees or takes it back, and remembers it. */
  setAgreed: (agreed: boolean) => void
  /** False when the user has to agree first: the action then starts again by itself. */
  requireAgreement: (action: ConsentAction) => boolean
  /** Every way to sign in ends here, with the login token. */
  finishLogin: (token: string, method: LoginMethod) => Promise<void>
  /** Covers the sheet with the question for a phone number, which completes a WeChat login. */
  askForPhone: (bindTicket: string) => void
  /** Closes the popup without a login, as its user would. */
  closeLogin: () => void
}
