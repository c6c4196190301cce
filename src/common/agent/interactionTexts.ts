/*
 * Joins four tables of words into one and picks from it what the user reads about an interaction.
 * Each row holds simplified Chinese, traditional Chinese, English and Japanese, in this order, so
 * a new row must keep to it. selectInteractionTexts gives the words of one language, and
 * interactionErrorText takes them, with those of the chat, to put a failure into a sentence.
 */
import { section, type InLocale } from '../i18n/catalogue'
import { textTables } from '../i18n/textTables'
import type { AgentFailure } from './agentRecords'
import { agentErrorText, type AgentTexts } from './agentTexts'
import { answerTexts } from './interactionTextsAnswers'
import { changeTexts } from './interactionTextsChanges'
import { moduleTexts } from './interactionTextsModules'

/** Under the service's own names for what can be done, and for how far it is. */
const stateTexts = section({
  approve: ['同意', '同意', 'Approve', '承認'],
  reject: ['拒绝', '拒絕', 'Reject', '却下'],
  skip: ['跳过', '略過', 'Skip', 'スキップ'],
  submit: ['提交', '送出', 'Submit', '送信'],
  revise: ['提出修改', '提出修改', 'Request changes', '修正を依頼'],
  edit_and_approve: ['编辑并同意', '編輯並同意', 'Edit and approve', '編集して承認'],
  retry_generation: ['重新生成', '重新產生', 'Regenerate', '再生成'],
  retry_docs: ['重新发送', '重新傳送', 'Retry delivery', '再送信'],
  revision: [
    '请描述需要修改的内容',
    '請描述需要修改的內容',
    'Describe the changes needed',
    '修正してほしい点を入力',
  ],

  pending: ['等待回复', '等待回覆', 'Awaiting response', '回答待ち'],
  answered: ['已回复', '已回覆', 'Answered', '回答済み'],
  cancelled: ['已取消', '已取消', 'Cancelled', 'キャンセル済み'],
  expired: ['已过期', '已過期', 'Expired', '期限切れ'],
  stale: ['原内容已变更', '原內容已變更', 'Source changed', '元の内容が変更されました'],
  superseded: [
    '已被新的提议替代',
    '已由新的提議取代',
    'Replaced by a newer proposal',
    '新しい提案に置き換えられました',
  ],
  failed: ['执行失败', '執行失敗', 'Execution failed', '実行できませんでした'],
  cancel_requested: ['正在取消', '正在取消', 'Cancelling', 'キャンセル中'],
  succeeded: ['已完成', '已完成', 'Completed', '完了'],
  running: ['执行中', '執行中', 'Executing', '実行中'],
  unknown: [
    '结果尚不明确，请先刷新状态',
    '結果尚不明確，請先重新整理狀態',
    'Outcome unknown. Refresh status first.',
    '結果を確認できません。先に状態を更新してください。',
  ],

  failedLoad: [
    '交互内容加载失败，请重试',
    '互動內容載入失敗，請重試',
    'Could not load interactions. Try again.',
    '確認事項を読み込めませんでした。もう一度お試しください。',
  ],
  retry: ['刷新状态', '重新整理狀態', 'Refresh status', '状態を更新'],
  retrySame: ['重试原回复', '重試原回覆', 'Retry original reply', '同じ回答を再送信'],
})

const texts = section({ ...answerTexts, ...changeTexts, ...moduleTexts, ...stateTexts })

export type InteractionCopy = InLocale<typeof texts>

/** Any other language is answered in traditional Chinese. */
export const selectInteractionTexts = textTables(texts)

/** "" for no failure. Whoever is offline or signed out reads the same as in the rest of the chat. */
export function interactionErrorText(
  failure: AgentFailure | undefined,
  copy: InteractionCopy,
  chatCopy: AgentTexts,
): string {
  // The reply may have arrived, so the user is told to refresh before anything else.
  if (failure?.kind === 'uncertain') return copy.unknown
  // An empty message counts as none, too, and gives way to the general sentence.
  if (failure?.kind === 'failed') return failure.message || copy.failedLoad
  return failure ? agentErrorText(failure, chatCopy) : ''
}
