/*
 * Tells a user who is offline or signed out what blocks the next recording.
 */
import { section } from './catalogue'

/**
 * The limit of 3 is written into content and uploadFirst in four languages, so changing it means
 * editing eight strings.
 */
export const publicTexts = section({
  loginTip: ['请先登录', '請先登入', 'Please log in', 'ログインしてください'],
  title: ['录音提示', '錄音提示', 'Recording notice', '録音に関するお知らせ'],
  content: [
    '离线录音最多支持3条，请先登录',
    '離線錄音最多可保留3段，請先登入',
    'Offline recording limited to 3. Please log in',
    'オフラインで録音できるのは3件までです。ログインしてください。',
  ],
  uploadFirst: [
    '离线录音最多支持3条，请先联网上传等待中的录音',
    '離線錄音最多可保留3段，請先連線上傳等待中的錄音',
    'Offline recording limited to 3. Go online to upload the waiting ones first',
    'オフラインで録音できるのは3件までです。インターネットに接続して、未送信の録音を先にアップロードしてください。',
  ],
  requestLoading: ['请稍候...', '請稍候...', 'Loading...', 'お待ちください...'],
})
