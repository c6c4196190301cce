import type { SystemText } from '../systemTexts'

export const take: SystemText = {
  'zh-CN': '拍照',
  'zh-TW': '拍照',
  'en-US': 'Take photo',
  'ja-JP': '撮影',
}
export const takeAgain: SystemText = {
  'zh-CN': '重拍',
  'zh-TW': '重拍',
  'en-US': 'Retake',
  'ja-JP': '撮り直す',
}
export const use: SystemText = {
  'zh-CN': '使用照片',
  'zh-TW': '使用照片',
  'en-US': 'Use Photo',
  'ja-JP': '写真を使用',
}
