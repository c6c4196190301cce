import type { Locale } from '@/common/i18n/catalogue'

export interface StartTexts {
  region: string
  mainland: string
  international: string
  language: string
  /** The language's name for itself. */
  languageName: string
  account: string
  signedOut: string
}

export const startTexts: Record<Locale, StartTexts> = {
  'zh-CN': {
    region: '服务区域',
    mainland: '中国大陆',
    international: '国际',
    language: '语言',
    languageName: '简体中文',
    account: '账号',
    signedOut: '未登录',
  },
  'zh-TW': {
    region: '服務區域',
    mainland: '中國大陸',
    international: '國際',
    language: '語言',
    languageName: '繁體中文',
    account: '帳號',
    signedOut: '未登入',
  },
  'en-US': {
    region: 'Region',
    mainland: 'Mainland China',
    international: 'International',
    language: 'Language',
    languageName: 'English',
    account: 'Account',
    signedOut: 'Not signed in',
  },
  'ja-JP': {
    region: 'サービス地域',
    mainland: '中国本土',
    international: '海外',
    language: '言語',
    languageName: '日本語',
    account: 'アカウント',
    signedOut: '未ログイン',
  },
}
