/*
 * Holds the words for choosing a region and a language, each in Simplified Chinese, Traditional
 * Chinese, English and Japanese, in that order.
 */
import { section } from '@/common/i18n/catalogue'

export const startTexts = section({
  region: ['服务区域', '服務區域', 'Region', 'サービス地域'],
  mainland: ['中国大陆', '中國大陸', 'Mainland China', '中国本土'],
  international: ['国际', '國際', 'International', '海外'],
  language: ['语言', '語言', 'Language', '言語'],
  /** The language's name for itself. */
  languageName: ['简体中文', '繁體中文', 'English', '日本語'],
})
