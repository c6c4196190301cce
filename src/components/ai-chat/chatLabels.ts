/*
 * The four-language labels of the chat's picture buttons are held in one table, from which the set
 * for the current locale is picked.
 */
import { currentLocale } from '@/common/i18n'
import { inLocale, section } from '@/common/i18n/catalogue'

/** What a screen reader says where everybody else sees a picture. */
const texts = section({
  regenerate: ['重新生成', '重新產生', 'Regenerate', '再生成'],
  like: ['有帮助', '有幫助', 'Helpful', '役に立った'],
  dislike: ['没有帮助', '沒有幫助', 'Not helpful', '役に立たなかった'],
  attach: ['添加内容和设置', '新增內容與設定', 'Attachments and settings', '添付と設定'],
  speak: ['语音输入', '語音輸入', 'Voice input', '音声入力'],
  type: ['键盘输入', '鍵盤輸入', 'Keyboard input', 'キーボード入力'],
  back: ['返回', '返回', 'Back', '戻る'],
})

/**
 * Called rather than stored, so it reads the locale anew with each call.
 */
export const chatLabels = () => inLocale(texts, currentLocale())
