/*
 * Words for the file search, from the input field to the empty result.
 */
import { section } from './catalogue'

/**
 * emptyHint invites a first search, while emptyRecord says that nothing was found.
 */
export const search = section({
  placeholder: ['搜索文件', '搜尋檔案', 'Search files', 'ファイルを検索'],
  cancel: ['取消', '取消', 'Cancel', 'キャンセル'],
  clear: ['清空', '清除', 'Clear', 'クリア'],
  inputSearch: ['请输入搜索词', '請輸入關鍵字', 'Enter keyword', 'キーワードを入力してください'],
  emptyHint: [
    '输入搜索词，查找文件',
    '輸入關鍵字，搜尋檔案',
    'Enter search keyword',
    'キーワードでファイルを検索できます',
  ],
  emptyRecord: ['暂无相关文件', '暫無相關檔案', 'No records', '該当するファイルはありません'],
  goRecord: ['开始录音', '開始錄音', 'Record', '録音を開始'],
})
