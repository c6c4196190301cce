import type { Text } from '../src/texts.ts'

export class Refusal {
  constructor(
    readonly code: number,
    /** What the app shows to its user. */
    readonly message: Text,
    readonly data: unknown,
  ) {}
}

/** A "no" to the app and its user, for a handler to return. */
export function refuse(code: number, message: Text, data: unknown = null) {
  return new Refusal(code, message, data)
}

/** Those that any endpoint may need; a family keeps its own ones beside its routes. */
export const refusals = {
  invalid: refuse(400, ['请求有误', '請求有誤', 'Invalid request', 'リクエストが正しくありません']),
  signInAgain: refuse(401, [
    '登录已过期，请重新登录',
    '登入已過期，請重新登入',
    'Your sign-in has expired. Please sign in again.',
    'ログインの有効期限が切れました。もう一度ログインしてください。',
  ]),
  notAllowed: refuse(403, [
    '没有权限',
    '沒有權限',
    'You are not allowed to do this',
    'この操作を行う権限がありません',
  ]),
  notFound: refuse(404, ['内容不存在', '內容不存在', 'Not found', '見つかりませんでした']),
  failed: refuse(500, [
    '服务出错，请稍后再试',
    '服務發生錯誤，請稍後再試',
    'Something went wrong. Please try again later.',
    'エラーが発生しました。しばらくしてからもう一度お試しください。',
  ]),
  diskFull: refuse(507, [
    '运行服务的电脑磁盘空间不足',
    '執行服務的電腦磁碟空間不足',
    'The disk of the computer that runs the service is full',
    'サービスを実行しているコンピューターの空き容量が不足しています',
  ]),
}
