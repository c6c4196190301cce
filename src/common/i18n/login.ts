/*
 * Holds the message for a login that has expired and must be repeated.
 */
import { section } from './catalogue'

export const login = section({
  sessionExpired: [
    '登录信息已失效，请重新登录',
    '登入資訊已失效，請重新登入',
    'Your login session has expired. Please log in again.',
    'ログインの有効期限が切れました。もう一度ログインしてください。',
  ],
})
