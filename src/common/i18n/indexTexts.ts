/*
 * Holds the label for local recordings and the notice after a refresh, under the key `index`.
 */
import { section } from './catalogue'

export const indexTexts = section({
  localRecording: ['本地录音', '本機錄音', 'Local Recording', '端末内の録音'],
  refreshComplete: ['刷新完成', '已重新整理', 'Refreshed', '更新しました'],
})
