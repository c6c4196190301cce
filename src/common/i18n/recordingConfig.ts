/*
 * Labels for the recording settings, from languages and font size to the reminder, plus the
 * messages shown while saving.
 */
import { section } from './catalogue'

/**
 * Two texts make promises that the behaviour must match: the reminder description names an
 * interval of 30 minutes, and selectTranslationLanguageFirst says that live translation turns on
 * once a language is chosen.
 */
export const recordingConfig = section({
  title: ['录制设置', '錄音設定', 'Recording Settings', '録音設定'],
  transcriptLanguage: ['转录语言', '轉寫語言', 'Transcription language', '文字起こしの言語'],
  generateOverview: ['生成速览', '產生速覽', 'Generate overview', '概要を生成'],
  translationLanguage: ['翻译语言', '翻譯語言', 'Translation language', '翻訳先の言語'],
  autoTranslate: ['实时翻译', '即時翻譯', 'Auto translate transcript', 'リアルタイム翻訳'],
  recordingReminder: ['录制提醒', '錄音提醒', 'Recording reminder', '録音リマインダー'],
  recordingReminderDesc: [
    '每30分钟震动/提醒',
    '每30分鐘震動/提醒',
    'Vibrate/remind every 30 min',
    '30分ごとに振動や通知でお知らせ',
  ],
  fontSize: ['字号', '字體大小', 'Font size', '文字サイズ'],
  english: ['英语', '英文', 'English', '英語'],
  saving: ['保存中...', '儲存中...', 'Saving...', '保存中...'],
  saveSuccess: ['已保存', '已儲存', 'Saved', '保存しました'],
  selectTranslationLanguageFirst: [
    '请先选择翻译语言，选择后并自动开启实时翻译。',
    '請先選擇翻譯語言，選擇後會自動開啟即時翻譯。',
    'Please select a translation language first. Realtime translation will turn on after you choose one.',
    '先に翻訳先の言語を選択してください。選択するとリアルタイム翻訳がオンになります。',
  ],
})
