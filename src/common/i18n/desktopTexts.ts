/*
 * Holds the words that send a phone user to the desktop app and hands them out in one language at
 * a time. Each text lists its wordings as Simplified Chinese, Traditional Chinese, English and
 * Japanese, and a caller gets the whole set through the selector. These texts are not among the
 * sections of messages.ts, so `translate` and `$t` cannot reach them by key.
 */
import type { Locale } from '@/texts'
import { inLocale, section, type InLocale } from './catalogue'

/** Words that lead to the desktop app. */
const texts = section({
  menu: ['使用电脑版', '使用電腦版', 'Use desktop app', 'デスクトップ版を使う'],
  section: ['用电脑记录', '用電腦記錄', 'Record on your computer', 'パソコンで録音'],
  title: [
    '使用「闻笺」电脑版',
    '使用「聞箋」電腦版',
    'Use Voxiny on desktop',
    'Voxiny デスクトップ版を使う',
  ],
  highlight: [
    '无需机器人参会，戴耳机也能完整记录',
    '無需機器人參會，戴耳機也能完整記錄',
    'Record meetings with headphones and no meeting bot',
    '会議ボットなしで、ヘッドホン使用中も録音できます',
  ],
  meetings: {
    mainland: [
      '自动检测腾讯会议、飞书、钉钉的在线会议录制提醒',
      '自動偵測騰訊會議、飛書、釘釘的線上會議錄製提醒',
      'Get recording reminders for Tencent Meeting, Feishu, and DingTalk',
      'Tencent Meeting、Feishu、DingTalk の会議録音を通知',
    ],
    international: [
      '自动检测 Zoom、Google Meet、Microsoft Teams、Webex 的在线会议录制提醒',
      '自動偵測 Zoom、Google Meet、Microsoft Teams、Webex 的線上會議錄製提醒',
      'Get recording reminders for Zoom, Google Meet, Microsoft Teams, and Webex',
      'Zoom、Google Meet、Microsoft Teams、Webex の会議録音を通知',
    ],
  },
  instruction: [
    '复制链接，发到电脑后在浏览器打开',
    '複製連結，傳到電腦後在瀏覽器開啟',
    'Copy the link, then open it on your computer',
    'リンクをコピーし、パソコンのブラウザーで開いてください',
  ],
  // The link follows on the next line.
  shareText: [
    '用闻笺录制线上会议，AI 帮你整理重点、处理更多事项：',
    '用聞箋錄製線上會議，AI 幫你整理重點、處理更多事項：',
    'Record online meetings with Voxiny. Let AI capture the key points and help with what comes next:',
    'Voxiny でオンライン会議を録音。AI が要点整理や次の作業をサポートします：',
  ],
  copy: ['复制链接', '複製連結', 'Copy link', 'リンクをコピー'],
  copied: ['链接已复制', '連結已複製', 'Link copied', 'リンクをコピーしました'],
  copyFailed: [
    '复制失败，请稍后重试',
    '複製失敗，請稍後再試',
    'Could not copy the link. Try again.',
    'コピーできませんでした。もう一度お試しください。',
  ],
})

/**
 * The return type is derived from `texts`, so a text added above shows up for callers with no type
 * to update. Nested groups keep their shape: `meetings.mainland` and `meetings.international` are
 * both present in every language, and the caller picks between them.
 */
export function selectDesktopTexts(locale: Locale): InLocale<typeof texts> {
  return inLocale(texts, locale)
}
