/*
 * Words the log in which developers look at the app's requests: its title and scope, the labels of
 * an entry, its states and its buttons. The set is picked for a locale and is not reachable by
 * key.
 */
import type { Locale } from '@/texts'
import { inLocale, section, type InLocale } from './catalogue'

/** Words of the developers' request log. */
const texts = section({
  title: ['HTTP 控制台', 'HTTP 控制台', 'HTTP console', 'HTTP コンソール'],
  scope: [
    '统一业务 API · 最近 200 条 · 敏感字段已脱敏',
    '統一業務 API · 最近 200 筆 · 敏感欄位已遮蔽',
    'Business API wrapper · Latest 200 · Sensitive fields redacted',
    '共通業務 API · 最新200件 · 機密項目は非表示',
  ],
  empty: [
    '暂无请求，请先操作页面后再查看',
    '暫無請求，請先操作頁面後再查看',
    'No requests yet. Use the app, then check here.',
    'リクエストはありません。画面を操作してから確認してください。',
  ],
  method: ['请求方式', '請求方式', 'Method', 'リクエスト方式'],
  params: ['入参', '傳入參數', 'Parameters', 'パラメーター'],
  response: ['返回', '回傳', 'Response', 'レスポンス'],
  pending: ['请求中', '請求中', 'Pending', 'リクエスト中'],
  failed: ['请求失败', '請求失敗', 'Request failed', 'リクエスト失敗'],
  truncated: [
    '内容过长，已截断',
    '內容過長，已截斷',
    'Content truncated',
    '内容が長いため省略しました',
  ],
  copy: ['复制', '複製', 'Copy', 'コピー'],
  clear: ['清空', '清空', 'Clear', 'クリア'],
  close: ['关闭', '關閉', 'Close', '閉じる'],
})

export function selectHttpConsoleTexts(locale: Locale): InLocale<typeof texts> {
  // The text `scope` has the number 200 written out in each language, not as a placeholder, so it
  // has to be changed by hand if the log keeps another number of entries.
  return inLocale(texts, locale)
}
