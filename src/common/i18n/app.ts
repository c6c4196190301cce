import { section } from './catalogue'

export const app = section({
  name: ['闻笺', 'Voxiny', 'Voxiny', 'Voxiny'],
  confirmText: ['确定', '確定', 'OK', 'OK'],
  cancelText: ['取消', '取消', 'Cancel', 'キャンセル'],
  copySuccess: ['已复制！', '已複製！', 'Copied!', 'コピーしました'],
})
