import { section } from './catalogue'

export const publicTexts = section({
  loginTip: ['请先登录', '請先登入', 'Please log in', 'ログインしてください'],
  title: ['录音提示', '錄音提示', 'Recording notice', '録音に関するお知らせ'],
  content: [
    '离线录音最多支持3条，请先登录',
    '離線錄音最多可保留3段，請先登入',
    'Offline recording limited to 3. Please log in',
    'オフラインで録音できるのは3件までです。ログインしてください。',
  ],
  requestLoading: ['请稍候...', '請稍候...', 'Loading...', 'お待ちください...'],
})
