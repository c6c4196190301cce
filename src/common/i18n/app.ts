import { section } from './catalogue'

export const app = section({
  name: ['闻笺', 'Voxiny', 'Voxiny', 'Voxiny'],
  confirmText: ['确认', '確認', 'Confirm', 'OK'],
  cancelText: ['取消', '取消', 'Cancel', 'キャンセル'],
  copySuccess: ['已复制！', '已複製！', 'Copied!', 'コピーしました'],
  copyFailed: ['复制失败', '複製失敗', 'Copy failed', 'コピーできませんでした'],
})
