/** What the app shows to its user when the service refuses. */
export type Message = Record<Locale, string>

export type Locale = 'zh-CN' | 'zh-TW' | 'en-US' | 'ja-JP'

/** Refusals that any endpoint may need; a family keeps its own ones beside its routes. */
export const messages = {
  signInAgain: {
    'zh-CN': '登录已过期，请重新登录',
    'zh-TW': '登入已過期，請重新登入',
    'en-US': 'Your sign-in has expired. Please sign in again.',
    'ja-JP': 'ログインの有効期限が切れました。もう一度ログインしてください。',
  },
  notAllowed: {
    'zh-CN': '没有权限',
    'zh-TW': '沒有權限',
    'en-US': 'You are not allowed to do this',
    'ja-JP': 'この操作を行う権限がありません',
  },
  notFound: {
    'zh-CN': '内容不存在',
    'zh-TW': '內容不存在',
    'en-US': 'Not found',
    'ja-JP': '見つかりませんでした',
  },
  invalid: {
    'zh-CN': '请求有误',
    'zh-TW': '請求有誤',
    'en-US': 'Invalid request',
    'ja-JP': 'リクエストが正しくありません',
  },
  failed: {
    'zh-CN': '服务出错，请稍后再试',
    'zh-TW': '服務發生錯誤，請稍後再試',
    'en-US': 'Something went wrong. Please try again later.',
    'ja-JP': 'エラーが発生しました。しばらくしてからもう一度お試しください。',
  },
} satisfies Record<string, Message>

export function inLocale(message: Message, locale = '') {
  return Object.hasOwn(message, locale) ? message[locale as Locale] : message['en-US']
}
