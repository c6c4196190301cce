/*
 * Texts for one recording in a list: its state, where it came from, the labels of its controls,
 * and the warnings for a recording made with another account. Those warnings differ by what the
 * user is about to do: deleting loses a recording that was not uploaded yet, while submitting
 * stores it in the account of the user.
 */
import { section } from '../catalogue'

/**
 * In morePoints the English text uses length twice, once as the number and once to choose the
 * word: 1 gives "+1 more detail" and 3 gives "+3 more details". The check on placeholders reads
 * only the name before the first bar, so this still matches the plain {length} of the other
 * languages. The texts for syncing and processing are the same, and so are those for their
 * failures, so a user can not tell the two stages apart.
 */
export const recordItem = section({
  morePoints: [
    '+{length}个要点',
    '+{length}個重點',
    '+{length} more {length|detail|details}',
    'ほか{length}件の要点',
  ],
  allPointsTitle: ['全部要点', '全部重點', 'All key points', 'すべての要点'],
  recording: ['录音中', '錄音中', 'Recording', '録音中'],
  syncCloud: ['提交处理', '開始處理', 'Submit', '処理を開始'],
  foreignTitle: [
    '这是别人的录音',
    '這是別人的錄音',
    'Somebody else recorded this',
    'ほかの人の録音です',
  ],
  foreignDelete: [
    '它是用另一个账号录制的，尚未上传。删除后无法恢复。',
    '這段錄音是用另一個帳號錄製的，尚未上傳。刪除後無法復原。',
    'It was made with another account and isn’t uploaded yet. Once deleted, it’s gone for good.',
    '別のアカウントで録音されたもので、まだアップロードされていません。削除すると元に戻せません。',
  ],
  foreignSubmit: [
    '它是用另一个账号录制的。提交后将保存到你的账号。',
    '這段錄音是用另一個帳號錄製的。開始處理後會存到你的帳號。',
    'It was made with another account. If you submit it, it goes to yours.',
    '別のアカウントで録音されたものです。処理を開始すると、あなたのアカウントに保存されます。',
  ],
  syncing: ['处理中', '處理中', 'Processing', '処理中'],
  syncFailed: ['处理失败', '處理失敗', 'Failed', '処理エラー'],
  processing: ['处理中', '處理中', 'Processing', '処理中'],
  processFailed: ['处理失败', '處理失敗', 'Failed', '処理エラー'],
  networkError: [
    '网络异常，请检查网络状态',
    '網路異常，請檢查網路狀態',
    'Network error. Check connection',
    'ネットワークに接続できません。接続状況をご確認ください。',
  ],
  /** For screen readers. */
  label: {
    play: ['播放', '播放', 'Play', '再生'],
    pause: ['暂停', '暫停', 'Pause', '一時停止'],
    position: ['播放进度', '播放進度', 'Playback position', '再生位置'],
    copy: ['复制', '複製', 'Copy', 'コピー'],
    unread: ['未读', '未讀', 'Unread', '未読'],
    favorite: ['已收藏', '已收藏', 'Favorite', 'お気に入り'],
    aiChat: ['AI 问答：{count}', 'AI 問答：{count}', 'AI chat: {count}', 'AIチャット：{count}'],
    picture: ['图片 {number}', '圖片 {number}', 'Picture {number}', '画像 {number}'],
  },
  source: {
    recording: ['录音', '錄音', 'Recording', '録音'],
    upload: ['导入', '匯入', 'Import', 'インポート'],
    shareUpload: ['第三方导入', '第三方匯入', 'Third-party', '外部アプリ'],
    recorderUpload: ['录音机导入', '錄音機匯入', 'Recorder', 'レコーダー'],
    network: ['网络总结', '網路總結', 'Network', 'Web'],
    example: ['示例文件', '範例檔案', 'Example', 'サンプル'],
  },
})
