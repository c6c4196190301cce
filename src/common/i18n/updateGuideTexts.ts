/*
 * Words for a two-part guide to new ways of adding content, ending in a button that closes it.
 */
import type { Locale } from '@/texts'
import { inLocale, section, type InLocale } from './catalogue'

/**
 * The hints point to places on the screen, such as the + button at the top right; if that moves,
 * they must change too.
 */
const texts = section({
  update: ['本次更新', '本次更新', 'What’s new', '今回の更新'],
  firstTitle: [
    '更多导入方式，都在这里',
    '更多導入方式，都在這裡',
    'More ways to add content',
    '取り込み方法が増えました',
  ],
  firstHint: [
    '点右上角「+」按钮，发现录音之外的记录方式',
    '點右上角「+」按鈕，發現錄音之外的記錄方式',
    'Tap + in the top right to explore ways to capture more than recordings',
    '右上の「+」から録音以外の記録方法を確認できます',
  ],
  viewEntry: ['查看入口', '查看入口', 'Show me', '入口を見る'],
  secondTitle: [
    '按场景，选择记录方式',
    '按場景，選擇記錄方式',
    'Choose what works for you',
    '用途に合わせて選択',
  ],
  secondHint: [
    '点右上方入口即可开始，也可以稍后再试',
    '點右上方入口即可開始，也可以稍後再試',
    'Start from the menu above, or come back to it later',
    '上のメニューから開始できます。あとで試すこともできます',
  ],
  previous: ['上一步', '上一步', 'Back', '戻る'],
  done: ['我知道了', '我知道了', 'Got it', '了解'],
})

/**
 * Keeps the type in step with the table.
 */
export type UpdateGuideCopy = InLocale<typeof texts>

/**
 * Expects a supported Locale, so an unchecked string does not compile.
 */
export function selectUpdateGuideTexts(locale: Locale): UpdateGuideCopy {
  return inLocale(texts, locale)
}
