/*
 * Holds the words for choosing a language.
 */
import { section } from './catalogue'

/**
 * The Chinese names are the same in all wordings, so a reader finds their own language whatever
 * the app currently speaks.
 */
export const language = section({
  title: ['选择语言', '選擇語言', 'Language', '言語'],
  zhCN: ['中文（简体）', '中文（简体）', '中文（简体）', '中文（简体）'],
  zhTW: ['中文（繁體）', '中文（繁體）', '中文（繁體）', '中文（繁體）'],
  enUS: ['English', 'English', 'English', '英語'],
  jaJP: ['日本語', '日本語', '日本語', '日本語'],
})
