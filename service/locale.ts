import type { IncomingMessage } from 'node:http'
import { isLocale, type Locale } from '../src/texts.ts'
import type { Region } from './plumbing/places.ts'

/** The language that the app's user reads. */
export function localeOf({ headers: { locale } }: IncomingMessage): Locale {
  return isLocale(locale) ? locale : 'en-US'
}

/** The languages that the website names in its paths, as in "/ja/about/service/". */
export const pathLanguages = ['', 'cn', 'en', 'ja'] as const
export type PathLanguage = (typeof pathLanguages)[number]

/**
 * The language of a page of the website. Without one in its path it is Chinese: in the mainland
 * either one, elsewhere traditional.
 */
export function localeOfPage(
  region: Region,
  language: PathLanguage,
  { headers }: IncomingMessage,
): Locale {
  if (language === 'en') return 'en-US'
  if (language === 'ja') return 'ja-JP'
  if (language === 'cn') return 'zh-CN'
  const readsTraditional = /^zh-(Hant|TW|HK|MO)/i.test(headers['accept-language'] ?? '')
  return region === 'mainland' && !readsTraditional ? 'zh-CN' : 'zh-TW'
}

/** The name of the app, which is another one for Chinese readers in the mainland. */
export function appName(region: Region, locale: Locale) {
  if (region === 'mainland' && locale === 'zh-CN') return '闻笺'
  return region === 'mainland' && locale === 'zh-TW' ? '聞箋' : 'Voxiny'
}
