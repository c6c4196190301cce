import { ref } from 'vue'

/** Content, requests and everything else of the start wait for this. */
export const privacyAuthorized = ref(false)

let continuation: (() => void) | undefined

/** Arms the gate: `next` runs once, as soon as nothing stands against it. */
export function passPrivacyGate(next: () => void) {
  continuation = next
  grantPrivacy()
}

export function grantPrivacy() {
  privacyAuthorized.value = true
  const next = continuation
  continuation = undefined
  next?.()
}
