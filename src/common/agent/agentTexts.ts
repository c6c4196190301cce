/*
 * Holds the texts of the assistant in four languages and puts its failures into words. Each entry
 * lists simplified Chinese, traditional Chinese, English and Japanese, in that order. The chat's
 * own entries are merged with those for files, input and process into one table, from which
 * selectAgentTexts picks a language. The two error functions take the table picked that way and
 * look a failure up by its kind, so the kinds and the keys of the texts have to match.
 */
import { section, type InLocale } from '../i18n/catalogue'
import { textTables } from '../i18n/textTables'
import type { AgentFailure } from './agentRecords'
import { agentFileTexts } from './agentTextsFiles'
import { agentInputTexts } from './agentTextsInput'
import { agentProcessTexts } from './agentTextsProcess'

/** The chat itself, its history and its failures. */
const agentChatTexts = section({
  title: ['AI 助手', 'AI 助理', 'AI Assistant', 'AI アシスタント'],
  duration: ['时长', '時長', 'Duration', '長さ'],
  emptyTitle: [
    '让 AI 帮你找到重点',
    '讓 AI 幫你找出重點',
    'Let AI help you find the key points',
    'AI が要点を見つけます',
  ],
  generated: ['内容由 AI 生成', '內容由 AI 產生', 'AI-generated content', 'AI が生成した内容です'],
  mode: ['模式', '模式', 'Mode', 'モード'],
  newChat: ['新对话', '新對話', 'New chat', '新しいチャット'],
  history: ['历史对话', '歷史對話', 'Chat history', 'チャット履歴'],
  historyToday: ['今天', '今天', 'Today', '今日'],
  historyRecent: ['最近 7 天', '最近 7 天', 'Last 7 days', '過去7日間'],
  historyWeekAgo: ['7 天前', '7 天前', '7+ days ago', '7日以上前'],
  historyMonthAgo: ['30 天前', '30 天前', '30+ days ago', '30日以上前'],
  historyUnknown: ['更早', '更早', 'Earlier', 'それ以前'],
  historyDate: ['{month}月{day}日', '{month}月{day}日', '{month}/{day}', '{month}月{day}日'],
  empty: ['暂无对话', '尚無對話', 'No conversations yet', 'チャットはまだありません'],
  hint: [
    '提问、总结、查找录音里的内容',
    '提問、總結、查找錄音裡的內容',
    'Ask, summarize, or search your recordings',
    '録音の内容について質問、要約、検索できます',
  ],
  promptHint: [
    '不知道问什么？试试这些',
    '不知道問什麼？試試這些',
    'Not sure what to ask? Try one of these.',
    '何を聞くか迷ったら、こちらをどうぞ',
  ],
  stopping: ['正在停止…', '正在停止…', 'Stopping…', '停止しています…'],
  loading: ['加载中…', '載入中…', 'Loading…', '読み込み中…'],
  earlier: [
    '加载更早的消息',
    '載入更早的訊息',
    'Load earlier messages',
    '以前のメッセージを読み込む',
  ],
  more: ['加载更多', '載入更多', 'Load more', 'もっと見る'],
  end: ['已全部加载', '已全部載入', 'All loaded', 'すべて読み込みました'],
  latest: ['回到最新', '回到最新', 'Latest', '最新へ'],
  retry: ['重试', '重試', 'Retry', '再試行'],
  refresh: ['刷新状态', '重新整理狀態', 'Refresh status', '状態を更新'],
  login: [
    '登录后即可使用 AI 对话',
    '登入後即可使用 AI 對話',
    'Sign in to use AI chat',
    'ログインすると AI チャットを利用できます',
  ],
  loginAction: ['登录', '登入', 'Sign in', 'ログイン'],
  offline: [
    '网络未连接，请联网后重试',
    '網路未連線，請連線後重試',
    'You are offline. Reconnect and try again.',
    'オフラインです。接続してからもう一度お試しください。',
  ],
  forbidden: [
    '没有访问权限，请确认当前空间',
    '沒有存取權限，請確認目前的空間',
    'Access denied. Check that you are in the right workspace.',
    'アクセス権がありません。現在のスペースをご確認ください。',
  ],
  failed: [
    '请求失败，请重试',
    '請求失敗，請重試',
    'Request failed. Please try again.',
    'リクエストに失敗しました。もう一度お試しください。',
  ],
  uncertain: [
    '无法确认是否已提交，请先刷新状态或查看历史再发送',
    '無法確認是否已送出，請先重新整理狀態或查看歷史對話再傳送',
    'Submission status is unknown. Refresh or check history before sending again.',
    '送信できたか確認できません。再送信の前に状態を更新するか、履歴をご確認ください。',
  ],
  connecting: ['正在重新连接…', '重新連線中…', 'Reconnecting…', '再接続しています…'],
  polling: [
    '正在查询任务状态…',
    '正在查詢任務狀態…',
    'Checking task status…',
    'タスクの状態を確認中…',
  ],
  copy: ['复制', '複製', 'Copy', 'コピー'],
  copied: ['已复制', '已複製', 'Copied', 'コピーしました'],
  copyFailed: [
    '复制失败，请重试',
    '複製失敗，請重試',
    'Could not copy. Please try again.',
    'コピーできませんでした。もう一度お試しください。',
  ],
  feedbackFailed: [
    '反馈保存失败，请重试',
    '無法儲存回饋，請重試',
    'Could not save feedback. Try again.',
    '評価を保存できませんでした。もう一度お試しください。',
  ],
  rename: ['重命名', '重新命名', 'Rename', '名前を変更'],
  delete: ['删除', '刪除', 'Delete', '削除'],
  deleteConfirm: [
    '删除此对话？',
    '要刪除此對話嗎？',
    'Delete this conversation?',
    'このチャットを削除しますか？',
  ],
  cancel: ['取消', '取消', 'Cancel', 'キャンセル'],
  confirm: ['确定', '確定', 'Confirm', '確定'],
  name: ['对话标题', '對話標題', 'Conversation title', 'チャットのタイトル'],
  nameRequired: [
    '请输入对话标题',
    '請輸入對話標題',
    'Enter a conversation title.',
    'チャットのタイトルを入力してください。',
  ],
  done: ['完成', '完成', 'Done', '完了'],
  untitled: ['未命名', '未命名', 'Untitled', '無題'],
})

/**
 * The four groups share one set of keys. Where two have the same key, the later one replaces the
 * earlier, so the chat's own texts win over the others. A new key should be looked for in the
 * other groups first.
 */
const texts = section({
  ...agentFileTexts,
  ...agentInputTexts,
  ...agentProcessTexts,
  ...agentChatTexts,
})

/**
 * Derived from the merged table, so a key added to one of the groups is known here without a
 * further change.
 */
export type AgentTexts = InLocale<typeof texts>

/** Any other language is answered in traditional Chinese. */
export const selectAgentTexts = textTables(texts)

/** "" for no failure. What the service or the caller says is better than a general text. */
export function agentErrorText({ kind, message }: AgentFailure, copy: AgentTexts): string {
  if (!kind) return ''
  // The message counts for these two kinds alone. A 'login' failure with "token expired" still
  // gives the general text about signing in, while 'forbidden' with "Ask an owner" gives just
  // that. With an empty message both fall through to the general text.
  const saysMore = kind === 'forbidden' || kind === 'failed'
  return (saysMore && message) || copy[kind]
}

/** What the kind tells, else the fallback. */
export function agentErrorTextOr({ kind }: AgentFailure, copy: AgentTexts, fallback: string) {
  // The message is never used here, not even for 'forbidden'. Both 'failed' and no failure at all
  // give the fallback, whereas agentErrorText answers "" to the latter, so callers check for a
  // failure first if they want silence.
  return kind && kind !== 'failed' ? copy[kind] : fallback
}
