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

// For those who can't see the surface.

export const choiceLabel: SystemText = {
  'zh-CN': '请选择',
  'zh-TW': '請選擇',
  'en-US': 'Choose an option',
  'ja-JP': '選択してください',
}

export const picturesLabel: SystemText = {
  'zh-CN': '图片预览',
  'zh-TW': '圖片預覽',
  'en-US': 'Picture preview',
  'ja-JP': '画像プレビュー',
}

export const backLabel: SystemText = {
  'zh-CN': '返回',
  'zh-TW': '返回',
  'en-US': 'Back',
  'ja-JP': '戻る',
}
