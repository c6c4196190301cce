import { cdp } from 'vitest/browser'

/**
 * Leaves the phone so many bytes of free space; without a number, all that the disk has. `isWanted` is
 * asked once it is known how much the phone has stored.
 */
export async function leaveSpace(bytes?: number, isWanted = () => true) {
  const { usage = 0 } = await navigator.storage.estimate()
  if (!isWanted()) return
  await cdp().send('Storage.overrideQuotaForOrigin', {
    origin: location.origin,
    ...(bytes !== undefined && { quotaSize: usage + bytes }),
  })
}
