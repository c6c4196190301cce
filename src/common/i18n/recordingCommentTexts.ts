/*
 * Gives the recording page its tab names and the words for writing, editing and deleting comments.
 * Callers pass a plain string as the language, and the select function turns it into a supported
 * one.
 */
import { isLocale } from '@/texts'
import { inLocale, section, type InLocale } from './catalogue'

/** Words of the recording page and of the comments that people write there. */
const texts = section({
  transcript: ['逐字稿', '逐字稿', 'Transcript', '文字起こし'],
  ai: ['AI 问答', 'AI 問答', 'Ask AI', 'AI 質問'],
  comments: ['评论', '評論', 'Comments', 'コメント'],
  emptyComments: [
    '暂无评论，记录你的想法吧',
    '暫無評論，記錄你的想法吧',
    'No comments yet. Capture your thoughts.',
    'コメントはありません。気づきを記録しましょう',
  ],
  commentPlaceholder: ['请输入评论', '請輸入評論', 'Add a comment', 'コメントを入力'],
  send: ['发送', '發送', 'Send', '送信'],
  save: ['保存', '儲存', 'Save', '保存'],
  edit: ['编辑', '編輯', 'Edit', '編集'],
  editComment: ['编辑评论', '編輯評論', 'Edit comment', 'コメントを編集'],
  cancel: ['取消', '取消', 'Cancel', 'キャンセル'],
  remove: ['删除', '刪除', 'Delete', '削除'],
  deleteConfirm: [
    '确定删除这条评论吗？',
    '確定刪除這則評論嗎？',
    'Delete this comment?',
    'このコメントを削除しますか？',
  ],
  saveFailed: [
    '评论保存失败，请重试',
    '評論儲存失敗，請重試',
    'Could not save the comment. Try again.',
    'コメントを保存できませんでした。再試行してください',
  ],
  anonymous: ['我', '我', 'Me', '自分'],
  legacyAuthor: ['录音备注', '錄音備註', 'Recording note', '録音メモ'],
})

/**
 * Follows the table above, so keys are added there and not here.
 */
export type RecordingCommentTexts = InLocale<typeof texts>

/**
 * Accepts any string, so callers need not check the language themselves.
 */
export function selectRecordingCommentTexts(locale: string): RecordingCommentTexts {
  // A language that isLocale refuses gets Traditional Chinese, whereas the speaker editor and the
  // chapters fall back to 'zh-CN'.
  return inLocale(texts, isLocale(locale) ? locale : 'zh-TW')
}
