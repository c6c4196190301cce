import { internationalHosts, mainlandHosts, type HostSet } from '@/config/hosts'
import { localServiceAddress } from '@/platform/localService'
import type { Locale } from '@/texts'
import { currentLocale } from './i18n'
import { currentRegion } from './region'
import { readServerChoice } from './serverChoice'

export type HostRole = 'api' | 'asr' | 'export' | 'images' | 'remoteConfig' | 'h5' | 'website'

const testHosts: Partial<Record<HostRole, keyof HostSet>> = {
  api: 'testApi',
  asr: 'testAsr',
  website: 'testWebsite',
}

/** The address of a service for the current region and environment; `HostSet` tells its form. */
export function hostFor(role: HostRole): string {
  return hostsOfRegion()[(currentEnv() === 'dev' && testHosts[role]) || role]
}

const hostsOfRegion = () => (currentRegion() === 'mainland' ? mainlandHosts : internationalHosts)

/** Where people get the app: no test host has it. */
export const publicWebsite = (): string => hostsOfRegion().website

/**
 * Where the local service plays the companies that can tell who somebody is; "" with another
 * backend, which would not take its word.
 */
export function vendorsAddress(): string {
  const service = `${localServiceAddress()}/hosts/${currentRegion()}/`
  return hostFor('api').startsWith(service) ? `${service}vendors` : ''
}

/** "dev" talks to the test hosts. */
export function currentEnv(): 'dev' | 'prod' {
  return readServerChoice('env') === 'dev' ? 'dev' : 'prod'
}

/** What screens call it that ask how the app runs, not where it sends its requests. */
export const runtimeEnv = currentEnv

/** The page of an agreement in a language, by default in that of the app. */
export function agreementAddress(kind: 'service' | 'privacy', locale?: Locale): string {
  return `${hostFor('website')}/${webLocalePrefix(locale)}about/${kind}/`
}

/** What stands between the website's address and a page's path, such as "en/". */
export function webLocalePrefix(locale: Locale = currentLocale()): string {
  if (locale === 'zh-CN') return currentRegion() === 'mainland' ? '' : 'cn/'
  if (locale === 'ja-JP') return 'ja/'
  return locale === 'en-US' ? 'en/' : ''
}
