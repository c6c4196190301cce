import { readStorage, writeStorage } from './storage'

export interface PrivacySetting {
  /** The user has not agreed yet to what the app does with their data. */
  needAuthorization: boolean
}

const agreedKey = 'privacy_agreed'
const listeners = new Set<(setting: PrivacySetting) => void>()

/** Asked anew at every start; the answer outlives the app. */
export async function getPrivacySetting(): Promise<PrivacySetting> {
  return { needAuthorization: readStorage(agreedKey) !== true }
}

/** Calls back when the user has agreed; the answer ends it. */
export function onPrivacyChange(listener: (setting: PrivacySetting) => void): () => void {
  listeners.add(listener)
  return () => listeners.delete(listener)
}

/** Only for the tap on a button with which the user agrees. */
export function agreeToPrivacy() {
  writeStorage(agreedKey, true)
  for (const listener of listeners) listener({ needAuthorization: false })
}
