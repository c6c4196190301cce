import { cdp } from 'vitest/browser'

/** Leaves the phone so many bytes; without a number, its disk is as large as it is. */
export async function leaveSpace(bytes?: number) {
  const { usage = 0 } = await navigator.storage.estimate()
  await cdp().send('Storage.overrideQuotaForOrigin', {
    origin: location.origin,
    ...(bytes !== undefined && { quotaSize: usage + bytes }),
  })
}
