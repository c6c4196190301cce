/** What the app shows to its user when the service refuses. */
export type Message = Record<Locale, string>

export type Locale = 'zh-CN' | 'zh-TW' | 'en-US' | 'ja-JP'

export class Refusal {
  constructor(
    readonly code: number,
    readonly message: Message,
    readonly data: unknown,
  ) {}
}

/** A "no" to the app and its user, for a handler to return. */
export function refuse(code: number, message: Message, data: unknown = null) {
  return new Refusal(code, message, data)
}

/** Those that any endpoint may need; a family keeps its own ones beside its routes. */
export const refusals = {
  invalid: refuse(400, {
    'zh-CN': '请求有误',
    'zh-TW': '請求有誤',
    'en-US': 'Invalid request',
    'ja-JP': 'リクエストが正しくありません',
  }),
  signInAgain: refuse(401, {
    'zh-CN': '登录已过期，请重新登录',
    'zh-TW': '登入已過期，請重新登入',
    'en-US': 'Your sign-in has expired. Please sign in again.',
    'ja-JP': 'ログインの有効期限が切れました。もう一度ログインしてください。',
  }),
  notAllowed: refuse(403, {
    'zh-CN': '没有权限',
    'zh-TW': '沒有權限',
    'en-US': 'You are not allowed to do this',
    'ja-JP': 'この操作を行う権限がありません',
  }),
  notFound: refuse(404, {
    'zh-CN': '内容不存在',
    'zh-TW': '內容不存在',
    'en-US': 'Not found',
    'ja-JP': '見つかりませんでした',
  }),
  failed: refuse(500, {
    'zh-CN': '服务出错，请稍后再试',
    'zh-TW': '服務發生錯誤，請稍後再試',
    'en-US': 'Something went wrong. Please try again later.',
    'ja-JP': 'エラーが発生しました。しばらくしてからもう一度お試しください。',
  }),
  diskFull: refuse(507, {
    'zh-CN': '运行服务的电脑磁盘空间不足',
    'zh-TW': '執行服務的電腦磁碟空間不足',
    'en-US': 'The disk of the computer that runs the service is full',
    'ja-JP': 'サービスを実行しているコンピューターの空き容量が不足しています',
  }),
}
