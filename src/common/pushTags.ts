/** Brings the device's push tags in line with region, locale and account. */
export function syncPushTags() {}

export function stopPushTagSync() {}
