import type { SystemText } from '../systemTexts'

export const confirmLabel: SystemText = {
  'zh-CN': '确定',
  'zh-TW': '確定',
  'en-US': 'OK',
  'ja-JP': 'OK',
}

export const cancelLabel: SystemText = {
  'zh-CN': '取消',
  'zh-TW': '取消',
  'en-US': 'Cancel',
  'ja-JP': 'キャンセル',
}
