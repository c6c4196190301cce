/*
 * Supplies the home page's general words, such as loading, retry, login and offline, as one set
 * for a locale given as a plain string. A string that is no known locale gets the default
 * language.
 */
import { defaultLocale, isLocale } from '@/texts'
import { inLocale, section, type InLocale } from './catalogue'

/** Words of the home page, which other screens borrow. */
const texts = section({
  personal: ['个人空间', '個人空間', 'Personal space', '個人スペース'],
  spaces: ['切换空间', '切換空間', 'Switch space', 'スペースを切り替え'],
  cancel: ['取消', '取消', 'Cancel', 'キャンセル'],
  loading: ['正在加载…', '載入中…', 'Loading…', '読み込み中…'],
  retry: ['重试', '重試', 'Retry', '再試行'],
  login: ['登录', '登入', 'Log in', 'ログイン'],
  loginRequired: [
    '登录后查看你的内容',
    '登入後即可檢視你的內容',
    'Log in to view your content',
    'ログインするとコンテンツを表示できます',
  ],
  noPermission: [
    '暂无权限查看此内容',
    '你沒有檢視此內容的權限',
    'You do not have access to this content',
    'このコンテンツを表示する権限がありません',
  ],
  offline: [
    '当前网络不可用，请联网后重试',
    '目前沒有網路，請連線後再試一次',
    'You are offline. Reconnect and try again.',
    'オフラインです。接続してからもう一度お試しください。',
  ],
})

export type HomeTexts = InLocale<typeof texts>

export function selectHomeTexts(locale: string): HomeTexts {
  // Unlike the selector for comments, this one has no case for `zh-Hant` or `zh-HK`: a name that
  // `isLocale` rejects goes straight to `defaultLocale`.
  return inLocale(texts, isLocale(locale) ? locale : defaultLocale)
}
