import type { Region } from './hosts'
import { localQrHosts } from './localQrHosts'
import { hostSettings } from './settings'

export type QrRegion = 'cn' | 'hk'

/** The hosts whose codes sign people in, with the region that each one's codes have to name. */
export const qrLinkHosts: ReadonlyMap<string, QrRegion> = new Map([
  ...hostsOf('mainland').map((host) => [host, 'cn'] as const),
  ...hostsOf('international').map((host) => [host, 'hk'] as const),
])

function hostsOf(region: Region) {
  return (['website', 'testWebsite'] as const).map((name) => {
    const setting = hostSettings[region][name]
    return setting ? new URL(setting).host : localQrHosts[region][name]
  })
}
