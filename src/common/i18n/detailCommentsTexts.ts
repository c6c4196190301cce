/*
 * Gives the comments of a record their words, for a locale that arrives as a plain string. The
 * selector first maps two further names for Traditional Chinese, then accepts a known locale, and
 * otherwise falls back to Simplified Chinese.
 */
import { inLocale, section, type InLocale } from './catalogue'
import { isLocale } from '@/texts'

const texts = section({
  empty: ['暂无评论', '暫無評論', 'No comments yet', 'コメントはありません'],
  placeholder: ['请输入评论内容', '請輸入評論內容', 'Write a comment', 'コメントを入力'],
  replyPlaceholder: ['请输入回复信息', '請輸入回覆訊息', 'Write a reply', '返信を入力'],
  reply: ['回复', '回覆', 'Reply', '返信'],
  send: ['发送', '傳送', 'Send', '送信'],
  anonymous: ['匿名用户', '匿名使用者', 'Anonymous', '匿名ユーザー'],
  editTitle: ['编辑评论', '編輯評論', 'Edit comment', 'コメントを編集'],
  deleteConfirm: [
    '确定删除这条内容？删除后无法恢复。',
    '確定刪除這則內容？刪除後無法復原。',
    'Delete this content? This cannot be undone.',
    'この内容を削除しますか？削除すると元に戻せません。',
  ],
  audioUnavailable: [
    '暂无可播放的音频',
    '暫無可播放的音訊',
    'No audio available',
    '再生できる音声がありません',
  ],
})

export type DetailCommentsCopy = InLocale<typeof texts>

export function selectDetailCommentsCopy(locale: string): DetailCommentsCopy {
  // These two names are compared as whole strings before the general check; without this line they
  // would get Simplified Chinese if `isLocale` does not know them. A longer tag such as
  // `zh-Hant-HK` does not match here.
  if (locale === 'zh-Hant' || locale === 'zh-HK') return inLocale(texts, 'zh-TW')
  // An unknown locale such as `fr-FR` ends in `zh-CN`, so a caller gets a full set of texts for
  // any string, the empty one included.
  return inLocale(texts, isLocale(locale) ? locale : 'zh-CN')
}
