import { isLocale, localeFor, textIn, type Locale, type Text, type TextValues } from '@/texts'
import { readStorage, writeStorage } from './storage'

const storageKey = 'uVueI18nLocale'

/**
 * A text of the phone itself, which speaks before the app has a language: in the one chosen in the
 * app, else in the browser's.
 */
export function systemText(text: Text, values?: TextValues): string {
  return textIn(systemLocale(), text, values)
}

export function systemLocale(): Locale {
  return storedLocale() ?? localeFor(navigator.language)
}

/** A stored text that names no language counts as no choice: it would leave every screen empty. */
export function storedLocale(): Locale | undefined {
  const stored = readStorage(storageKey)
  return isLocale(stored) ? stored : undefined
}

export function storeLocale(locale: Locale) {
  writeStorage(storageKey, locale)
  declareLanguage()
}

/** Tells the browser which language the page speaks: glyphs of Chinese and Japanese differ by it. */
export function declareLanguage() {
  document.documentElement.lang = systemLocale()
}
