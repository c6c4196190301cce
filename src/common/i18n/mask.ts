/*
 * Holds the hint that audio must be playing before a comment is added.
 */
import { section } from './catalogue'

export const mask = section({
  pleasePlay: [
    '请先播放当前音频才能添加备注',
    '請先播放音訊，再加入評論',
    'Play audio first',
    'コメントを追加するには、先に音声を再生してください',
  ],
})
