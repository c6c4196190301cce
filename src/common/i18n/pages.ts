/*
 * Labels for managing files in bulk and for the page of a single folder, in four languages. The
 * two groups are independent of each other.
 */
import { section } from './catalogue'

/**
 * The two counts are filled differently. The title takes a value that brings its own brackets,
 * while selectedCount has them in the pattern and wants the bare number: 3 gives "Selected (3)",
 * and in Japanese "3件を選択中".
 */
export const pages = section({
  batch: {
    // The count comes in full-width brackets, or empty.
    title: ['批量管理{count}', '批次管理{count}', 'Batch Management{count}', '一括管理{count}'],
    selectedCount: [
      '已选（{count}）',
      '已選取（{count}）',
      'Selected ({count})',
      '{count}件を選択中',
    ],
    selectAll: ['全选', '全選', 'Select All', 'すべて選択'],
    cancelSelectAll: ['取消全选', '取消全選', 'Deselect All', 'すべて解除'],
    removeFromFolder: ['移出文件夹', '移出資料夾', 'Remove from Folder', 'フォルダーから外す'],
    moveToFolder: ['移动到文件夹', '移至資料夾', 'Move to Folder', 'フォルダーに移動'],
    removeSuccess: ['已移出文件夹', '已移出資料夾', 'Removed', 'フォルダーから外しました'],
  },
  folderDetail: {
    emptyFiles: ['暂无文件', '暫無檔案', 'No files added yet', 'ファイルはまだありません'],
    fileSort: ['文件排序', '檔案排序', 'Sort Files', '並べ替え'],
    deleteFolder: ['删除文件夹', '刪除資料夾', 'Delete Folder', 'フォルダーを削除'],
    folderNamePlaceholder: [
      '请输入文件夹名称',
      '請輸入資料夾名稱',
      'Enter folder name',
      'フォルダー名を入力',
    ],
    renameFolder: ['修改文件夹名称', '重新命名資料夾', 'Rename Folder', 'フォルダー名を変更'],
    fileCount: ['文件数量', '檔案數量', 'File Count', 'ファイル数'],
    createTime: ['创建时间', '建立時間', 'Create Time', '作成日'],
    emptyList: [
      '尚无文件，无法进行批次管理',
      '暫無檔案，無法批次管理',
      'No files, cannot perform batch management',
      'ファイルがないため、一括管理はできません',
    ],
  },
})
