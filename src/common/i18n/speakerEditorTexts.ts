/*
 * Words for renaming a speaker, either in one sentence or throughout, and for deleting saved
 * speaker profiles. The select function accepts looser language codes than the table knows and
 * maps them before looking up the texts.
 */
import { isLocale } from '@/texts'
import { inLocale, section, type InLocale } from './catalogue'

/**
 * The quotation marks around {name} are in the patterns, so pass the bare name; one that went
 * through quoted would get them twice.
 */
const texts = section({
  title: ['修改发言人', '修改發言人', 'Edit speaker', '話者を編集'],
  name: ['发言人昵称', '發言人暱稱', 'Speaker name', '話者名'],
  placeholder: ['请输入发言人昵称', '請輸入發言人暱稱', 'Enter a speaker name', '話者名を入力'],
  required: [
    '请输入发言人昵称',
    '請輸入發言人暱稱',
    'Enter a speaker name',
    '話者名を入力してください',
  ],
  clear: ['清空名称', '清空名稱', 'Clear name', '名前を消去'],
  team: ['团队成员', '團隊成員', 'Team members', 'チームメンバー'],
  recent: ['最近使用', '最近使用', 'Recent', '最近使用した名前'],
  clearRecent: ['清除记录', '清除記錄', 'Clear', '履歴を消去'],
  scope: ['修改范围', '修改範圍', 'Apply to', '変更の範囲'],
  current: ['修改当前发言人', '修改目前發言人', 'This sentence only', 'この発言のみ'],
  all: ['修改所有“{name}”', '修改所有「{name}」', 'All “{name}”', 'すべての「{name}」'],
  allUnnamed: ['全部修改', '全部修改', 'All sentences', 'すべての発言'],
  confirm: ['确认', '確認', 'Confirm', '確認'],
  confirmEdit: ['确认修改', '確認修改', 'Save', '保存'],
  cancel: ['取消', '取消', 'Cancel', 'キャンセル'],
  loading: ['正在加载…', '正在載入…', 'Loading…', '読み込み中…'],
  saving: ['保存中…', '儲存中…', 'Saving…', '保存中…'],
  failed: [
    '暂时无法加载候选发言人，请重试。',
    '暫時無法載入候選發言人，請重試。',
    'Could not load suggestions. Please retry.',
    '候補を読み込めませんでした。もう一度お試しください。',
  ],
  retry: ['重试', '重試', 'Retry', '再試行'],
  remove: ['删除“{name}”', '刪除「{name}」', 'Delete “{name}”', '「{name}」を削除'],
  removeTitle: [
    '删除发言人档案',
    '刪除發言人檔案',
    'Delete speaker profile',
    '話者プロフィールを削除',
  ],
  removeConfirm: [
    '将删除个人发言人档案“{name}”，确定继续吗？',
    '將刪除個人發言人檔案「{name}」，確定繼續嗎？',
    'Your speaker profile “{name}” will be deleted. Continue?',
    '話者プロフィール「{name}」を削除します。よろしいですか？',
  ],
  clearTitle: ['清除记录', '清除記錄', 'Clear recent names', '履歴を消去'],
  clearConfirm: [
    '将删除最近使用的 {count} 个个人发言人档案，确定继续吗？',
    '將刪除最近使用的 {count} 個個人發言人檔案，確定繼續嗎？',
    'Recent speaker profiles to be deleted: {count}. Continue?',
    '最近使用した話者プロフィール{count}件を削除します。よろしいですか？',
  ],
})

/**
 * Taken from the table, so both change together.
 */
export type SpeakerEditorCopy = InLocale<typeof texts>

/**
 * Always ends at one of the four languages, whatever string comes in.
 */
export function selectSpeakerEditorTexts(locale: string): SpeakerEditorCopy {
  // Checked first, so these two tags get Traditional Chinese and cannot reach the Simplified
  // fallback below.
  if (locale === 'zh-Hant' || locale === 'zh-HK') return inLocale(texts, 'zh-TW')
  // 'ja' becomes 'ja-JP'. 'en-US' is not a key here, so the lookup gives undefined and the code
  // stays as it was.
  const language = { en: 'en-US', ja: 'ja-JP' }[locale] ?? locale
  // A code that is still unknown after the mapping gets Simplified Chinese.
  return inLocale(texts, isLocale(language) ? language : 'zh-CN')
}
