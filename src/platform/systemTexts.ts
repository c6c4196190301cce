import { readStorage } from './storage'

export type PhoneLocale = 'zh-CN' | 'zh-TW' | 'en-US' | 'ja-JP'
export type SystemText = Record<PhoneLocale, string>

/**
 * A text of the phone itself, which speaks before the app's own catalogues are loaded: in the
 * language chosen in the app, else in the browser's.
 */
export function systemText(text: SystemText): string {
  return text[systemLocale()]
}

export function systemLocale(): PhoneLocale {
  const chosen = readStorage('uVueI18nLocale')
  return isPhoneLocale(chosen) ? chosen : localeOf(navigator.language)
}

function isPhoneLocale(value: unknown): value is PhoneLocale {
  return value === 'zh-CN' || value === 'zh-TW' || value === 'en-US' || value === 'ja-JP'
}

function localeOf(language: string): PhoneLocale {
  if (language.startsWith('ja')) return 'ja-JP'
  if (/^zh-(Hant|TW|HK|MO)/.test(language)) return 'zh-TW'
  return language.startsWith('zh') ? 'zh-CN' : 'en-US'
}

/** Tells the browser which language the page speaks: glyphs of Chinese and Japanese differ by it. */
export function setPhoneLanguage(locale: PhoneLocale) {
  document.documentElement.lang = locale
}
