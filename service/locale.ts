import type { IncomingMessage } from 'node:http'
import { isLocale, localeFor, type Locale } from '../src/texts.ts'
import type { Visit } from './hosts.ts'
import type { Region } from './plumbing/places.ts'

/** The language that the app's user reads. */
export function localeOf({ headers: { locale } }: IncomingMessage): Locale {
  return isLocale(locale) ? locale : 'en-US'
}

/** The language of whoever reads a page that belongs to no app of ours. */
export function localeOfBrowser({ incoming }: Pick<Visit, 'incoming'>): Locale {
  const [reads = ''] = (incoming.headers['accept-language'] ?? '').split(',')
  return localeFor(reads)
}

/** What the website's paths begin with in each language, as in "/ja/about/service/". */
export const pathLanguages = ['', 'cn/', 'en/', 'ja/'] as const

/** Pages without a language in their path are Chinese: in the mainland either one, elsewhere traditional. */
export function localeOfPage(
  { world, incoming }: Pick<Visit, 'world' | 'incoming'>,
  language: (typeof pathLanguages)[number],
): Locale {
  if (language === 'en/') return 'en-US'
  if (language === 'ja/') return 'ja-JP'
  if (language === 'cn/') return 'zh-CN'
  const [reads] = (incoming.headers['accept-language'] ?? '').split(',')
  const readsTraditional = reads && localeFor(reads) === 'zh-TW'
  return world.region === 'mainland' && !readsTraditional ? 'zh-CN' : 'zh-TW'
}

/** The name of the app, which is another one for Chinese readers in the mainland. */
export function appName(region: Region, locale: Locale) {
  if (region === 'mainland' && locale === 'zh-CN') return '闻笺'
  return region === 'mainland' && locale === 'zh-TW' ? '聞箋' : 'Voxiny'
}
