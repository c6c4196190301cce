import { cdp } from 'vitest/browser'

/** Leaves the phone so many bytes of free space; without a number, all that the disk has. */
export async function leaveSpace(bytes?: number) {
  const { usage = 0 } = await navigator.storage.estimate()
  await cdp().send('Storage.overrideQuotaForOrigin', {
    origin: location.origin,
    ...(bytes !== undefined && { quotaSize: usage + bytes }),
  })
}
