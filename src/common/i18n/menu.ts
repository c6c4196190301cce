/*
 * Words the menu of a record: sharing and export, favourites, renaming, folders, deletion and the
 * answers to these actions. The texts have no placeholders and are looked up under `menu`.
 */
import { section } from './catalogue'

/**
 * `deleteAudioFileText` promises that transcript, summary and to-dos survive, so it fits only the
 * deletion of the audio file, not `delete`. `unclear` is for a change that got no answer: it may
 * have been saved, so the user is asked to check before trying again.
 */
export const menu = section({
  exprot: ['分享/导出', '分享/匯出', 'Share/Export', '共有・エクスポート'],
  exportDetailContent: [
    '导出逐字稿/总结',
    '匯出逐字稿/總結',
    'Export transcript / summary',
    '文字起こし・要約をエクスポート',
  ],
  collect: ['收藏', '收藏', 'Favorite', 'お気に入りに追加'],
  cancelCollect: ['取消收藏', '取消收藏', 'Unfavorite', 'お気に入りから外す'],
  rename: ['重命名', '重新命名', 'Rename', '名前を変更'],
  delete: ['删除', '刪除', 'Delete', '削除'],
  deleteAudioFile: [
    '仅删除音频文件',
    '僅刪除音訊檔案',
    'Delete audio file only',
    '音声ファイルのみ削除',
  ],
  deleteAudioFileText: [
    '音频文件删除后不可恢复，不会影响转写/总结/待办等内容，确定要删除吗？',
    '音訊檔案刪除後無法復原，但不影響逐字稿、總結、待辦等內容。確定要刪除嗎？',
    'Audio file deleted cannot be recovered, will not affect transcription/summary/todo etc., confirm to delete?',
    '音声ファイルを削除しますか？この操作は元に戻せません。文字起こし、要約、タスクなどは残ります。',
  ],
  deleteSuccess: ['删除成功', '已刪除', 'Deleted', '削除しました'],
  checkNetworkText: [
    '请检测网络状态',
    '請檢查網路狀態',
    'Check network',
    'ネットワークの接続状況をご確認ください',
  ],
  unclear: [
    '没有收到回应，可能已经保存。请查看后再试。',
    '沒有收到回應，可能已經儲存。請查看後再試。',
    'No answer came, so this may have been saved. Check before you try again.',
    '応答がなかったため、保存された可能性があります。ご確認のうえ、もう一度お試しください。',
  ],
  shareText: [
    '您的好友分享了一份语音总结报告，点击查看！',
    '您的好友分享了一份語音總結報告，點擊查看！',
    'Your friend shared a voice summary. Tap to view',
    '友だちから録音の要約が届きました。タップしてご覧ください。',
  ],
  addfolder: ['移动到文件夹', '移至資料夾', 'Add to folder', 'フォルダーに移動'],
  removefolder: ['移出文件夹', '移出資料夾', 'Remove from folder', 'フォルダーから外す'],
})
