export type Region = 'mainland' | 'international'

export const regions: Region[] = ['mainland', 'international']

/** The hosts of a region, by the name in their address. Test hosts share the region's data. */
const hostsByName = {
  api: 'api',
  'test-api': 'api',
  asr: 'asr',
  'test-asr': 'asr',
  export: 'export',
  images: 'images',
  h5: 'h5',
  website: 'website',
  'test-website': 'website',
  storage: 'storage',
  logs: 'logs',
  push: 'push',
  vendors: 'vendors',
  media: 'media',
} as const

export type Host = (typeof hostsByName)[keyof typeof hostsByName]

/** Where a request goes. */
export interface Place {
  /** The test whose own world it is, or "". */
  test: string
  region: Region
  host: Host
  /** Whether it goes to the host for tests, which the app uses in its test environment. */
  isTestHost: boolean
  /** The path that the host itself sees. */
  path: string
}

const form = /^(?:\/worlds\/([\w-]+))?\/hosts\/([^/]+)\/([^/]+)(\/.*)?$/

/** Reads "/hosts/mainland/test-api/api/userinfo", for tests also below "/worlds/<name>". */
export function readPlace(pathname: string): Place | undefined {
  const [, test = '', regionName, hostName = '', path = '/'] = form.exec(pathname) ?? []
  const region = regions.find((name) => name === regionName)
  const [, host] = Object.entries(hostsByName).find(([name]) => name === hostName) ?? []
  const isTestHost = hostName.startsWith('test-')
  return region && host && { test, region, host, isTestHost, path }
}

/** The path of a host, without a trailing "/". */
export function pathOf({ test, region }: Pick<Place, 'test' | 'region'>, host: Host) {
  return `${test && `/worlds/${test}`}/hosts/${region}/${host}`
}
