import { localServiceAddress } from '@/platform/localService'
import { hostSettings } from './settings'

export type Region = 'mainland' | 'international'

/** The addresses of a region's services. Where they end in "/", callers append a path without one. */
export interface HostSet {
  /** Ends in "/". */
  api: string
  /** Ends in "/". */
  testApi: string
  /** Speech recognition, a WebSocket. */
  asr: string
  testAsr: string
  export: string
  /** Pictures and files. Ends in "/". */
  images: string
  /** The address of the file itself. */
  remoteConfig: string
  /** Pages that the app shows inside its own. */
  h5: string
  website: string
  testWebsite: string
}

export const mainlandHosts = hostsOf('mainland')
export const internationalHosts = hostsOf('international')

function hostsOf(region: Region): HostSet {
  const set = hostSettings[region]
  const host = (setting: string | undefined, name: string) =>
    (setting ?? `${localServiceAddress()}/hosts/${region}/${name}`).replace(/\/+$/, '')
  const images = `${host(set.images, 'images')}/`

  return {
    api: `${host(set.api, 'api')}/`,
    testApi: `${host(set.testApi, 'test-api')}/`,
    asr: host(set.asr, 'asr').replace(/^http/, 'ws'),
    testAsr: host(set.testAsr, 'test-asr').replace(/^http/, 'ws'),
    export: host(set.export, 'export'),
    images,
    remoteConfig: set.remoteConfig ?? `${images}config/config.json`,
    h5: host(set.h5, 'h5'),
    website: host(set.website, 'website'),
    testWebsite: host(set.testWebsite, 'test-website'),
  }
}
