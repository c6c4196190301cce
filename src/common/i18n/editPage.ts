/*
 * Holds the words of the Markdown editor, looked up by key through messages.ts.
 */
import { section } from './catalogue'

/**
 * `restored` tells the user that unsaved text was brought back, so it fits only after a draft has
 * been put into the editor. `placeholder` and `summaryPlaceholder` are separate hints.
 */
export const editPage = section({
  title: ['编辑', '編輯', 'Edit', '編集'],
  complete: ['完成', '完成', 'Done', '完了'],
  placeholder: [
    '请输入 Markdown 内容',
    '請輸入 Markdown 內容',
    'Enter Markdown content',
    'Markdown で入力',
  ],
  restored: [
    '已恢复上次未保存的内容',
    '已還原上次未儲存的內容',
    'Your unsaved text is back',
    '保存していなかった内容を復元しました',
  ],
  hideKeyboard: ['收起键盘', '收起鍵盤', 'Hide keyboard', 'キーボードを閉じる'],
  summaryPlaceholder: ['请输入总结内容', '請輸入總結內容', 'Edit this summary', '要約を入力'],
})
