/*
 * Words for the chapter list and for a notice when details beside the transcript fail to load. The
 * names under resources are meant to stand inside {names} of resourcesFailed, which is why the
 * English ones are in lower case: "Some details are unavailable: pictures."
 */
import { isLocale } from '@/texts'
import { inLocale, section, type InLocale } from './catalogue'

/** Chapters, and what can't be loaded beside the sentences. */
const texts = section({
  chapters: ['章节', '章節', 'Chapters', 'チャプター'],
  empty: ['暂无章节', '暫無章節', 'No chapters yet', 'チャプターはありません'],
  generated: [
    'AI生成 {count} 个章节，选择章节可定位正文录音',
    'AI 產生 {count} 個章節，選擇章節可跳至對應的正文與錄音',
    'AI generated {count} {count|chapter|chapters}. Select one to jump to its transcript and audio.',
    'AI が{count}件のチャプターを作成しました。選択すると該当箇所に移動します。',
  ],
  chapter: ['第{number}章', '第 {number} 章', 'Chapter {number}', 'チャプター{number}'],
  close: ['关闭', '關閉', 'Close', '閉じる'],
  retryResources: ['重试', '重試', 'Retry', '再試行'],
  operationFailed: [
    '操作失败，请重试',
    '操作失敗，請重試',
    'That didn’t work. Please retry',
    '操作できませんでした。もう一度お試しください',
  ],
  resourcesFailed: [
    '部分内容暂时无法加载：{names}。逐字稿仍可查看。',
    '部分內容暫時無法載入：{names}。逐字稿仍可查看。',
    'Some details are unavailable: {names}. You can still read the transcript.',
    '一部の内容を読み込めません：{names}。文字起こしは引き続き表示できます。',
  ],
  resources: {
    speakers: ['说话人名称', '發言人名稱', 'speaker names', '話者の名前'],
    attachments: ['图片附件', '圖片附件', 'pictures', '画像'],
    marks: ['评论标记', '評論標記', 'comment marks', 'コメントの位置'],
    translationLanguages: ['翻译语言', '翻譯語言', 'translation languages', '翻訳言語'],
    translationTasks: ['翻译状态', '翻譯狀態', 'translation status', '翻訳の状況'],
    speakerTask: ['说话人区分状态', '發言人區分狀態', 'speaker identification', '話者識別の状況'],
  },
})

/**
 * Comes from the table, so new keys need no edit here.
 */
export type TranscriptChaptersCopy = InLocale<typeof texts>

/**
 * Takes any string and settles on a supported language.
 */
export function selectTranscriptChaptersTexts(locale: string): TranscriptChaptersCopy {
  // Sends both tags to Traditional Chinese before the fallback can turn them into Simplified.
  if (locale === 'zh-Hant' || locale === 'zh-HK') return inLocale(texts, 'zh-TW')
  // The code is checked as it stands, and one that isLocale refuses gets 'zh-CN'.
  return inLocale(texts, isLocale(locale) ? locale : 'zh-CN')
}
