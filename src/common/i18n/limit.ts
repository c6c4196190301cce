/*
 * Holds the notice for a recording stopped at its maximum length and the words for telling
 * speakers apart, looked up under `limit`.
 */
import { section } from './catalogue'

/**
 * `maxRecordingTime` says the recording has already stopped, so it belongs after the stop.
 */
export const limit = section({
  recordLimit: {
    maxRecordingTime: [
      '录音时长超过最大限制，已为您停止录音',
      '已達錄音時間上限，錄音已停止',
      'Max recording time reached. Stopped',
      '録音時間の上限に達したため、録音を終了しました',
    ],
  },
  speaker: {
    processing: [
      '区分发言人处理中...',
      '正在區分發言人...',
      'Identifying speakers...',
      '話者を識別中...',
    ],
    title: ['区分发言人', '區分發言人', 'Speaker identification', '話者の識別'],
    btnText: ['开始', '開始', 'Enable', '開始'],
  },
})
