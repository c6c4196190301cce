/*
 * Words the sheets that export a record as a file, mail it or send it to another app, from the
 * choice of content to the message about the outcome. The selector turns the four-language table
 * into one plain set for the locale, and the sheets read their texts from that set by name. The
 * table is not part of messages.ts, and the similarly named section there, found under `export`,
 * is about importing files.
 */
import type { Locale } from '@/texts'
import { inLocale, section, type InLocale } from './catalogue'

/** The sheets by which a record leaves the app. */
const texts = section({
  fileTitle: ['导出文件', '匯出檔案', 'Export file', 'ファイルをエクスポート'],
  appsTitle: ['发送到应用', '傳送到應用程式', 'Send to apps', 'アプリに送信'],
  summary: ['总结', '總結', 'Summary', '要約'],
  transcript: ['逐字稿', '逐字稿', 'Transcript', '文字起こし'],
  exportContent: ['导出内容：', '匯出內容：', 'Export content:', 'エクスポートする内容：'],
  sendContent: ['发送内容：', '傳送內容：', 'Send content:', '送信する内容：'],
  summaryItem: ['会议纪要', '會議記錄', 'Meeting summary', '議事録'],
  todo: ['待办', '待辦', 'To-do items', 'タスク'],
  chapter: ['章节', '章節', 'Chapters', 'チャプター'],
  speaker: ['发言总结', '發言總結', 'Speaker summary', '発言者別の要約'],
  overview: ['概览', '概覽', 'Overview', '概要'],
  template: ['会议模板', '會議範本', 'Meeting template', '会議テンプレート'],
  includeSpeaker: ['包含发言人', '包含發言者', 'Include speakers', '話者名を含める'],
  includeTimestamp: ['包含时间戳', '包含時間戳記', 'Include timestamps', 'タイムスタンプを含める'],
  includeTranslation: ['翻译语言', '翻譯語言', 'Translation language', '翻訳の言語'],
  format: ['文件格式：', '檔案格式：', 'File format:', 'ファイル形式：'],
  exportFile: ['导出文件', '匯出檔案', 'Export file', 'ファイルをエクスポート'],
  emailTitle: ['发送到邮箱：', '傳送到電子郵件：', 'Send to email:', 'メールで送信：'],
  emailPlaceholder: [
    '请输入邮箱地址',
    '請輸入電子郵件地址',
    'Enter an email address',
    'メールアドレスを入力',
  ],
  send: ['发送', '傳送', 'Send', '送信'],
  appsDestination: ['发送到应用：', '傳送到應用程式：', 'Send to apps:', '送信先のアプリ：'],
  appNotion: ['Notion', 'Notion', 'Notion', 'Notion'],
  appGoogle: ['Google Docs', 'Google Docs', 'Google Docs', 'Google Docs'],
  appOneNote: ['One Note', 'One Note', 'One Note', 'One Note'],
  appDropbox: ['Dropbox', 'Dropbox', 'Dropbox', 'Dropbox'],
  selectContent: [
    '请选择要导出的内容',
    '請選擇要匯出的內容',
    'Select content to export',
    'エクスポートする内容を選択してください',
  ],
  selectLanguage: [
    '请选择翻译语言',
    '請選擇翻譯語言',
    'Select a translation language',
    '翻訳の言語を選択してください',
  ],
  invalidEmail: [
    '请输入有效的邮箱地址',
    '請輸入有效的電子郵件地址',
    'Enter a valid email address',
    'メールアドレスを正しく入力してください',
  ],
  failed: [
    '导出失败，请重试',
    '匯出失敗，請再試一次',
    'Export failed. Try again.',
    'エクスポートできませんでした。もう一度お試しください。',
  ],
  mayArrive: [
    '尚未收到结果，内容仍可能送达。请先查看，再决定是否重新发送。',
    '尚未收到結果，內容仍可能送達。請先查看，再決定是否重新傳送。',
    'No confirmation came, but it may still arrive. Check before you send it again.',
    '結果を確認できませんでしたが、届く可能性があります。届いていないことを確かめてから、もう一度送信してください。',
  ],
  offline: [
    '网络不可用，请联网后重试',
    '網路無法使用，請連線後重試',
    'You are offline. Connect and try again.',
    'オフラインです。接続してからもう一度お試しください。',
  ],
  login: ['请先登录', '請先登入', 'Please sign in first', '先にログインしてください'],
  exporting: ['导出中…', '匯出中…', 'Exporting…', 'エクスポート中…'],
  submitted: ['已提交发送任务', '已提交傳送任務', 'Send task submitted', '送信を受け付けました'],
})

/**
 * Follows the table by itself: a text added or renamed there changes this type, and the compiler
 * then points out the callers that still use the old name.
 */
export type ExportCopy = InLocale<typeof texts>

/**
 * Builds the set for the locale it is given and does not watch the current one, so a caller that
 * should follow a change of language has to call it again, for instance inside a computation that
 * reads `currentLocale()`. `failed` and `mayArrive` in the result are not interchangeable: the
 * first invites a retry, while the second asks the user to look first, because sending again after
 * an unconfirmed attempt could deliver the content twice.
 */
export const selectExportCopy = (locale: Locale): ExportCopy => inLocale(texts, locale)
