/** The languages of the app, the phone and the service. Every list of them keeps this order. */
export const locales = ['zh-CN', 'zh-TW', 'en-US', 'ja-JP'] as const
export type Locale = (typeof locales)[number]

/** Spoken where neither the user nor the phone names a language. */
export const defaultLocale: Locale = 'zh-TW'

/** One text in the order of `locales`. `{name}` stands for a value that is filled in when it shows. */
export type Text = readonly [zhCN: string, zhTW: string, enUS: string, jaJP: string]

export type TextValue = string | number | null
export type TextValues = Readonly<Record<string, TextValue>>

export function isLocale(value: unknown): value is Locale {
  return locales.some((locale) => locale === value)
}

/** What a phone speaks until its user chooses, by its language tag, such as "zh-Hant-HK". */
export function localeFor(languageTag: string): Locale {
  const names = (...parts: string[]) => parts.some((part) => languageTag.includes(part))
  if (!languageTag) return defaultLocale
  if (names('ja')) return 'ja-JP'
  if (names('zh-Hans', 'zh-CN')) return 'zh-CN'
  return names('zh-Hant', 'zh-HK', 'zh-MO', 'zh-TW') ? 'zh-TW' : 'en-US'
}

export function textIn(locale: Locale, text: Text, values?: TextValues): string {
  return fillIn(text[locales.indexOf(locale)] ?? '', values)
}

/** A placeholder without a value leaves nothing behind. `{count|file|files}` is "file" for 1. */
export function fillIn(text: string, values: TextValues = {}): string {
  return text.replace(
    /\{(\w+)(?:\|([^|}]*)\|([^|}]*))?\}/g,
    (_, name: string, one?: string, many?: string) => {
      const value = String((Object.hasOwn(values, name) ? values[name] : null) ?? '')
      if (one === undefined) return value
      return value === '1' ? one : (many ?? '')
    },
  )
}

/** ＡＢＣ as ABC and ｶﾞｲﾄﾞ as ガイド: keyboards write either. */
export function foldWidth(text: string): string {
  return text.replace(/[\uFF01-\uFF5E\uFF61-\uFF9F]+/g, (wide) => wide.normalize('NFKC'))
}
