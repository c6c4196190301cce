/*
 * Short weekday names and the messages after copying, in four languages.
 */
import { section } from './catalogue'

/**
 * Weekdays are keyed by name, so a number from getDay, where 0 is Sunday, must be mapped first.
 */
export const utils = section({
  weekdays: {
    sunday: ['周日', '週日', 'Sun', '日'],
    monday: ['周一', '週一', 'Mon', '月'],
    tuesday: ['周二', '週二', 'Tue', '火'],
    wednesday: ['周三', '週三', 'Wed', '水'],
    thursday: ['周四', '週四', 'Thu', '木'],
    friday: ['周五', '週五', 'Fri', '金'],
    saturday: ['周六', '週六', 'Sat', '土'],
  },
  copySuccess: ['复制成功', '複製成功', 'Copied', 'コピーしました'],
  copyFailed: ['复制失败!', '複製失敗', 'Copy failed', 'コピーできませんでした'],
})
