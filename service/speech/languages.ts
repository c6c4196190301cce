import { isLocale, textIn, type Locale } from '../../src/texts.ts'
import type { KnownSentence } from './conversations.ts'
import { otherLanguages, type OtherLanguage } from './otherLanguages.ts'

/** All languages in which the service has its sentences. */
export type SpokenLanguage = Locale | OtherLanguage

/** What a recording can be translated into, by the app's codes. Each has its own name for itself. */
export const translationLanguages: { code: string; label: string; language: SpokenLanguage }[] = [
  { code: 'en', label: 'English', language: 'en-US' },
  { code: 'zh-CN', label: '简体中文', language: 'zh-CN' },
  { code: 'zh-TW', label: '繁體中文', language: 'zh-TW' },
  { code: 'ja', label: '日本語', language: 'ja-JP' },
  { code: 'ko', label: '한국어', language: 'ko' },
  { code: 'es', label: 'Español', language: 'es' },
  { code: 'fr', label: 'Français', language: 'fr' },
  { code: 'de', label: 'Deutsch', language: 'de' },
]

export function wordsIn(language: SpokenLanguage, { words, otherWords }: KnownSentence): string {
  return isLocale(language)
    ? textIn(language, words)
    : (otherWords[otherLanguages.indexOf(language)] ?? '')
}

/** In which language somebody said it, or the beginning of it. */
export function languageSaid(text: string, known: KnownSentence): SpokenLanguage | undefined {
  const said = text.trim()
  return translationLanguages.find(({ language }) => wordsIn(language, known).startsWith(said))
    ?.language
}

/** What people speak when they chose this language for a recording that begins; "" for none yet. */
export function languageChosen(code: string, reader: Locale): SpokenLanguage {
  if (!code) return reader
  const other = otherLanguages.find((language) => language === code)
  if (other) return other
  if (code === 'ja') return 'ja-JP'
  if (code === 'yue') return 'zh-TW'
  // Chinese mixed with English: whoever reads neither chose it for the Chinese.
  if (code === 'zh,en') return reader === 'ja-JP' ? 'zh-CN' : reader
  return 'en-US'
}
