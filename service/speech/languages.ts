import type { Locale } from '../../src/texts.ts'

/** What a running recording can be translated into, by the app's codes. Each has its own name. */
export const translationLanguages: { code: string; label: string; locale: Locale }[] = [
  { code: 'en', label: 'English', locale: 'en-US' },
  { code: 'zh-CN', label: '简体中文', locale: 'zh-CN' },
  { code: 'zh-TW', label: '繁體中文', locale: 'zh-TW' },
  { code: 'ja', label: '日本語', locale: 'ja-JP' },
]
