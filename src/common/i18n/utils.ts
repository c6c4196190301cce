import { section } from './catalogue'

export const utils = section({
  copySuccess: ['复制成功', '複製成功', 'Copied', 'コピーしました'],
  copyFailed: ['复制失败!', '複製失敗', 'Copy failed', 'コピーできませんでした'],
})
