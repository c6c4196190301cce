import type { HostSet, Region } from './hosts'

/**
 * What a build can be told through its environment or a `.env.local` file. Nothing has to be set:
 * the local service then plays every host, and an empty key leaves its feature off.
 */
const env: Partial<Record<string, string>> = import.meta.env

/** Bearer token of the export service, whoever is signed in. */
export const exportServiceToken = env.VITE_EXPORT_SERVICE_TOKEN ?? ''

/** Addresses of another backend; the local service stands in for each that is missing. */
export const hostSettings: Record<Region, Partial<HostSet>> = {
  mainland: {
    api: address(env.VITE_MAINLAND_API),
    testApi: address(env.VITE_MAINLAND_TEST_API),
    asr: address(env.VITE_MAINLAND_ASR),
    testAsr: address(env.VITE_MAINLAND_TEST_ASR),
    export: address(env.VITE_MAINLAND_EXPORT),
    images: address(env.VITE_MAINLAND_IMAGES),
    remoteConfig: address(env.VITE_MAINLAND_REMOTE_CONFIG),
    h5: address(env.VITE_MAINLAND_H5),
    website: address(env.VITE_MAINLAND_WEBSITE),
    testWebsite: address(env.VITE_MAINLAND_TEST_WEBSITE),
  },
  international: {
    api: address(env.VITE_INTERNATIONAL_API),
    testApi: address(env.VITE_INTERNATIONAL_TEST_API),
    asr: address(env.VITE_INTERNATIONAL_ASR),
    testAsr: address(env.VITE_INTERNATIONAL_TEST_ASR),
    export: address(env.VITE_INTERNATIONAL_EXPORT),
    images: address(env.VITE_INTERNATIONAL_IMAGES),
    remoteConfig: address(env.VITE_INTERNATIONAL_REMOTE_CONFIG),
    h5: address(env.VITE_INTERNATIONAL_H5),
    website: address(env.VITE_INTERNATIONAL_WEBSITE),
    testWebsite: address(env.VITE_INTERNATIONAL_TEST_WEBSITE),
  },
}

/** Tokens travel to these addresses: only a service on this machine may do without encryption. */
export function address(setting = ''): string | undefined {
  if (!setting) return undefined
  const isEncrypted = /^(https|wss):\/\//.test(setting)
  const isThisMachine = /^(http|ws):\/\/(localhost|127\.0\.0\.1|\[::1\])(:\d+)?(\/|$)/.test(setting)
  if (isEncrypted || isThisMachine) return setting
  throw new Error(`The address ${setting} has to begin with https:// or wss://.`)
}
