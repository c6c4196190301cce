/*
 * Holds the recycle bin's wording in four languages and picks one of them for a caller. Each entry
 * lists its texts in a fixed order: Simplified Chinese, Traditional Chinese, English, Japanese, so
 * a new entry has to keep that order. A locale string is first narrowed to one of the four table
 * names, and the catalogue then takes that language's texts. Parts such as {count}, {success} and
 * {failed} get no values here, and their names have to be the same in the four texts of an entry.
 */
import type { Locale } from '@/texts'
import { currentLocale } from '../i18n'
import { inLocale, section, type InLocale } from '../i18n/catalogue'

/** What the recycle bin of a team says, also where a record is moved there. */
const texts = section({
  title: ['回收站', '資源回收桶', 'Recycle bin', 'ゴミ箱'],
  move: ['移至回收站', '移至資源回收桶', 'Move to recycle bin', 'ゴミ箱に移動'],
  moveHint: [
    '30 天内可从团队回收站恢复，逾期将永久删除。',
    '30 天內可從團隊資源回收桶還原，逾期將永久刪除。',
    'Restore from the team recycle bin within 30 days. Files are permanently deleted after that.',
    '30日以内ならチームのゴミ箱から復元できます。期間を過ぎると完全に削除されます。',
  ],
  moveContent: [
    '源音频、AI 笔记、文字稿及相关内容将暂时隐藏。',
    '原始音訊、AI 筆記、逐字稿及相關內容將暫時隱藏。',
    'Source audio, AI notes, transcripts and related content will be temporarily hidden.',
    '元の音声、AIノート、文字起こし、関連する内容は一時的に表示されなくなります。',
  ],
  search: ['搜索档案名称', '搜尋檔案名稱', 'Search file names', 'ファイル名を検索'],
  allMembers: ['全部', '全部', 'All', 'すべて'],
  memberPrefix: ['成员：', '成員：', 'Member: ', 'メンバー：'],
  reset: ['重置', '重設', 'Reset', 'リセット'],
  total: ['{count}个档案', '{count} 個檔案', '{count} {count|file|files}', '{count}件のファイル'],
  selectAll: ['全选', '全選', 'Select all', 'すべて選択'],
  deselectAll: ['取消全选', '取消全選', 'Deselect all', 'すべて解除'],
  deleted: ['已删除', '已刪除', 'Deleted', '削除'],
  failedPurge: [
    '删除失败，可以重试。',
    '刪除失敗，可以再試一次。',
    'Deletion failed. You can retry.',
    '削除できませんでした。もう一度お試しください。',
  ],
  restore: ['恢复', '還原', 'Restore', '復元'],
  restoreSelected: ['恢复所选', '還原所選', 'Restore selected', '選択した項目を復元'],
  delete: ['删除', '刪除', 'Delete', '削除'],
  purge: ['永久删除', '永久刪除', 'Delete forever', '完全に削除'],
  root: [
    '所有档案（根目录）',
    '所有檔案（根目錄）',
    'All files (root)',
    'すべてのファイル（ルート）',
  ],
  createFolder: ['新建文件夹', '新增資料夾', 'New folder', '新規フォルダー'],
  folderName: ['文件夹名称', '資料夾名稱', 'Folder name', 'フォルダー名'],
  folderError: [
    '无法加载恢复位置，请重试。',
    '無法載入還原位置，請再試一次。',
    'Could not load destinations. Please retry.',
    '復元先を読み込めませんでした。もう一度お試しください。',
  ],
  purgeTitle: ['永久删除档案', '永久刪除檔案', 'Delete files forever', 'ファイルを完全に削除'],
  clearTitle: ['清空回收站', '清空資源回收桶', 'Empty recycle bin', 'ゴミ箱を空にする'],
  purgeHint: [
    '确定永久删除所选的 {count} 个档案吗？此操作无法撤销。',
    '確定要永久刪除所選的 {count} 個檔案嗎？此操作無法復原。',
    'Permanently delete {count} selected {count|file|files}? This cannot be undone.',
    '選択した{count}件のファイルを完全に削除しますか？この操作は元に戻せません。',
  ],
  clearHint: [
    '确定永久删除回收站中的全部 {count} 个档案吗？当前筛选范围之外的档案也会被删除，且无法撤销。',
    '確定要永久刪除資源回收桶中的全部 {count} 個檔案嗎？不在目前篩選範圍內的檔案也會刪除，且無法復原。',
    'Permanently delete {count|the|all} {count} {count|file|files} in the recycle bin, including files outside the current filters? This cannot be undone.',
    'ゴミ箱の{count}件のファイルをすべて完全に削除しますか？表示中の絞り込みに含まれないファイルも削除され、元に戻せません。',
  ],
  confirmRestore: ['恢复', '還原', 'Restore', '復元'],
  confirmPurge: ['永久删除', '永久刪除', 'Delete forever', '完全に削除'],
  confirmClear: ['清空', '清空', 'Empty bin', '空にする'],
  cancel: ['取消', '取消', 'Cancel', 'キャンセル'],
  restored: [
    '已恢复 {count} 个档案',
    '已還原 {count} 個檔案',
    'Restored {count} {count|file|files}',
    '{count}件のファイルを復元しました',
  ],
  purged: [
    '已提交 {count} 个永久删除任务',
    '已提交 {count} 個永久刪除工作',
    'Submitted {count} permanent deletion {count|job|jobs}',
    '{count}件の完全な削除を受け付けました',
  ],
  restoredMeanwhile: [
    '该档案已被恢复，因此未删除',
    '此檔案已還原，因此未刪除',
    'This file has been restored, so it wasn’t deleted',
    'このファイルは復元されたため、削除されませんでした',
  ],
  partial: [
    '已完成 {success} 项，{failed} 项未完成，请刷新后重试',
    '已完成 {success} 項，{failed} 項未完成，請重新整理後再試一次',
    '{success} completed, {failed} failed. Refresh and retry.',
    '{success}件が完了、{failed}件は失敗しました。更新してからもう一度お試しください。',
  ],
  loading: ['正在加载…', '載入中…', 'Loading…', '読み込み中…'],
  preparing: ['正在准备…', '準備中…', 'Preparing…', '準備中…'],
  processing: ['正在处理…', '處理中…', 'Processing…', '処理中…'],
  retry: ['重试', '重試', 'Retry', '再試行'],
  empty: ['回收站是空的', '資源回收桶是空的', 'Your recycle bin is empty', 'ゴミ箱は空です'],
  emptyHint: [
    '删除的团队音频会在这里保留 30 天，到期前可以恢复。',
    '刪除的團隊音訊會在這裡保留 30 天，到期前可以還原。',
    'Deleted team audio is kept here for 30 days and can be restored before it expires.',
    '削除したチームの音声は30日間ここに残り、期限までは復元できます。',
  ],
  noResults: [
    '没有符合条件的档案',
    '沒有符合條件的檔案',
    'No matching files',
    '該当するファイルはありません',
  ],
  noResultsHint: [
    '换个档案名称试试，或重置筛选条件。',
    '換個檔案名稱試試，或重設篩選條件。',
    'Try a different file name or reset the filters.',
    '別のファイル名で検索するか、絞り込みをリセットしてください。',
  ],
  pending: [
    '部分档案正在永久删除，列表会自动更新。',
    '部分檔案正在永久刪除，清單會自動更新。',
    'Some files are being permanently deleted. This list will update automatically.',
    '一部のファイルを完全に削除しています。一覧は自動で更新されます。',
  ],
  memberError: [
    '无法加载成员筛选，点按重试。',
    '無法載入成員篩選，點按重試。',
    'Could not load member filters. Tap to retry.',
    'メンバーの絞り込みを読み込めませんでした。タップしてもう一度お試しください。',
  ],
  failed: [
    '加载或操作未完成，请重试。',
    '無法載入或完成操作，請再試一次。',
    'Could not load or complete the action. Please retry.',
    '読み込みまたは操作を完了できませんでした。もう一度お試しください。',
  ],
  offline: [
    '当前没有网络，请联网后重试。',
    '目前沒有網路，請連線後再試一次。',
    'You are offline. Reconnect and retry.',
    'オフラインです。接続してからもう一度お試しください。',
  ],
  login: [
    '请登录并选择团队空间',
    '請登入並選擇團隊空間',
    'Sign in and select a team workspace',
    'ログインしてチームのスペースを選択してください',
  ],
  forbidden: [
    '你没有执行此操作的权限',
    '你沒有執行此操作的權限',
    'You do not have permission for this action',
    'この操作を行う権限がありません',
  ],
})

/**
 * Derived from the table, so an entry that is added or renamed there changes this type with it,
 * and no second list of keys has to be kept in step.
 */
export type TeamTrashCopy = InLocale<typeof texts>

/**
 * The default is evaluated at each call, so leaving out the argument follows the app's language at
 * that moment. A given locale wins over it, and an empty string counts as given: it ends in
 * English, not in the current language.
 */
export function selectTrashTexts(locale: string = currentLocale()): TeamTrashCopy {
  return inLocale(texts, tableFor(locale))
}

/**
 * Turns any string into one of the four languages and never throws, so a caller can pass a locale
 * that has no texts of its own. The checks run from the exact names to the general fallback.
 */
function tableFor(locale: string): Locale {
  // Both Chinese variants are compared as whole strings, with case: "zh-CN" and the short "cn"
  // give Simplified Chinese here, "zh-TW" and "tw" Traditional Chinese on the next line.
  if (locale === 'zh-CN' || locale === 'cn') return 'zh-CN'
  if (locale === 'zh-TW' || locale === 'tw') return 'zh-TW'
  // Japanese is matched by its beginning, so "ja" and "ja-JP" both arrive at "ja-JP". What is left
  // falls back to English: "en-GB", "fr" and "" give "en-US".
  return locale.startsWith('ja') ? 'ja-JP' : 'en-US'
}
