/*
 * Collects short messages and labels by the area they belong to: audio playback, the summary
 * cards, uploads from the list, recording, and the deleting or renaming of files, conversations
 * and folders. The groups are independent, so the same key can occur in several with different
 * words: alreadyDeleted speaks of a file, a conversation or a folder, depending on its group. Use
 * the entry of the matching group and don't share one between them. Failure texts often name the
 * next step, such as trying again or starting over, so a message should only be shown where that
 * advice fits.
 */
import { section } from './catalogue'

/**
 * Some texts state facts that the calling code must make true. goWithoutPictures says that after
 * the upload both the recording and the refused pictures are deleted from the phone, so the user
 * agrees to that loss; unexpectedExit says that the recording has been saved. The pattern
 * picturesRefused puts the number last in English, so "Pictures that can’t be uploaded: 1" reads
 * as well as with 5 and needs no plural form. In goWithoutPictures the quotation marks belong to
 * the pattern, so {name} is passed without any.
 */
export const store = section({
  app: {
    latestVersion: ['已经是最新版本', '已是最新版本', 'Latest version', '最新バージョンです'],
  },
  audio: {
    permissionDenied: [
      '音频文件访问权限不足',
      '沒有存取音訊檔案的權限',
      'Audio access denied',
      '音声ファイルへのアクセスが許可されていません',
    ],
    securityException: [
      '音频文件无法访问，请重新录制',
      '無法存取音訊檔案，請重新錄音',
      'Cannot access audio. Re-record',
      '音声ファイルを開けません。もう一度録音してください。',
    ],
    unknownFormat: [
      '浏览器不支持播放此音频格式',
      '瀏覽器不支援播放此音訊格式',
      'This browser can’t play this audio format',
      'このブラウザーでは、この形式の音声を再生できません',
    ],
    playFailed: ['音频播放失败', '音訊播放失敗', 'Playback failed', '再生できませんでした'],
    invalidPath: [
      '音频文件路径无效',
      '找不到音訊檔案',
      'Invalid audio path',
      '音声ファイルが見つかりません',
    ],
    recordingInProgress: [
      '录音进行中，无法播放音频',
      '錄音進行中，無法播放音訊',
      'Recording in progress. Cannot play',
      '録音中は再生できません',
    ],
  },
  detail: {
    updateSuccess: ['已更新', '已更新', 'Updated', '更新しました'],
  },
  prompt: {
    loadFailed: ['加载失败', '載入失敗', 'Load failed', '読み込めませんでした'],
  },
  card: {
    summaryTitle: ['AI总结', '全文總結', 'Summary', '要約'],
    templateTitle: ['纪要模板', '會議記錄範本', 'Notes Template', '議事録テンプレート'],
    generateTemplateBtn: ['生成纪要', '產生會議記錄', 'Generate template', '議事録を生成'],
    templateMoreBtn: ['更多模板', '更多範本', 'More templates', '他のテンプレート'],
    templateViewMoreBtn: [
      '查看更多模板',
      '查看更多範本',
      'View more templates',
      '他のテンプレートを見る',
    ],
    generateTemplateConfirmBtn: ['确认生成', '確認產生', 'Confirm generation', '生成する'],
    templateCancelBtn: ['取消', '取消', 'Cancel', 'キャンセル'],
    templateNoRecommend: [
      '暂无推荐模板',
      '暫無推薦範本',
      'No recommended templates',
      'おすすめのテンプレートはありません',
    ],
    templateEmptyContent: [
      '暂无纪要内容',
      '暫無會議記錄內容',
      'No template content yet',
      '議事録はまだありません',
    ],
    templateNoPreview: [
      '暂无模板预览',
      '暫無範本預覽',
      'No template preview available',
      'テンプレートのプレビューはありません',
    ],
    templateNoData: ['暂无模板', '暫無範本', 'No templates', 'テンプレートはありません'],
    templateRecommendText: [
      '根据您的录音内容推荐了：{name} 会议模板',
      '根據錄音內容推薦「{name}」範本',
      'Based on your recording, recommended: {name} meeting template',
      '録音の内容に合うテンプレート：{name}',
    ],
    mindmapTitle: ['思维导图', '心智圖', 'Mindmap', 'マインドマップ'],
    overviewTitle: ['速览', '速覽', 'Overview', '概要'],
    speakerSummaryTitle: ['发言人总结', '發言人總結', 'Speaker', '話者別の要約'],
  },
  list: {
    picturesRefused: [
      '有 {count} 张图片无法上传',
      '有 {count} 張圖片無法上傳',
      'Pictures that can’t be uploaded: {count}',
      'アップロードできない画像が{count}枚あります',
    ],
    goWithoutPictures: [
      '“{name}”可以不带这些图片上传。上传后，手机上的录音和这些图片都会删除。',
      '「{name}」可以不含這些圖片上傳。上傳後，手機上的錄音和這些圖片都會刪除。',
      '“{name}” can be uploaded without them. After that, the recording and these pictures are deleted from this phone.',
      '「{name}」は、これらの画像なしでアップロードできます。アップロード後、この端末の録音と画像は削除されます。',
    ],
    keepHere: ['暂不上传', '暫不上傳', 'Not now', '今はしない'],
    leaveOut: ['不带图片上传', '不含圖片上傳', 'Upload without', '画像なしで送信'],
    submitFailed: [
      '任务提交失败，稍后重试',
      '檔案處理失敗，請稍後再試',
      'Failed. Try again',
      'ファイルを処理できませんでした。しばらくしてからもう一度お試しください。',
    ],
  },
  record: {
    saving: ['正在保存录音...', '正在儲存錄音...', 'Saving...', '録音を保存中...'],
    unexpectedExit: [
      '录音意外退出，已保存录音',
      '錄音意外中斷，已儲存錄音內容',
      'Recording stopped. Saved',
      '録音が中断されました。ここまでの内容は保存されています。',
    ],
    recordStartFailed: [
      '录音启动失败，请重试',
      '無法開始錄音，請重試',
      'Recording failed to start, please try again',
      '録音を開始できませんでした。もう一度お試しください。',
    ],
    callInProgress: [
      '通话中无法开启录音，请在通话结束后重试',
      '通話中無法錄音，請在通話結束後再試',
      'Recording is unavailable during a call. Try again after the call ends.',
      '通話中は録音できません。通話が終わってからもう一度お試しください。',
    ],
    back: ['返回', '返回', 'Back', '戻る'],
    realtimeRecording: ['实时录音', '即時錄音', 'Recording', '録音'],
    resumeFailed: [
      '恢复录音失败，请重新开始录音',
      '無法繼續錄音，請重新開始',
      'Resume failed. Start over',
      '録音を再開できませんでした。新しく録音を始めてください。',
    ],
    permissionDenied: [
      '需要麦克风权限',
      '需要麥克風權限',
      'Microphone access required',
      'マイクへのアクセスを許可してください',
    ],
  },
  userList: {
    deleteSuccess: ['已删除', '已刪除', 'Deleted', '削除しました'],
    deleteFailed: ['删除失败', '刪除失敗', 'Delete failed', '削除できませんでした'],
    alreadyDeleted: [
      '该文件已被删除',
      '此檔案已被刪除',
      'This file has been deleted',
      'このファイルはすでに削除されています',
    ],
    cannotDeleteWhileProcessing: [
      '任务处理中，暂不可删除',
      '檔案處理中，暫時無法刪除',
      'Cannot delete while task is processing',
      '処理中のファイルは削除できません',
    ],
  },
  conversation: {
    alreadyDeleted: [
      '该对话已被删除',
      '此對話已被刪除',
      'This conversation has been deleted',
      'このチャットはすでに削除されています',
    ],
  },
  folder: {
    renameSuccess: ['重命名完成', '已重新命名', 'Renamed', '名前を変更しました'],
    createFailed: [
      '文件夹创建失败，请重试',
      '無法建立資料夾，請再試一次',
      'Could not create the folder. Try again.',
      'フォルダーを作成できませんでした。もう一度お試しください。',
    ],
    renameFailed: [
      '文件夹重命名失败，请重试',
      '無法重新命名資料夾，請再試一次',
      'Could not rename the folder. Try again.',
      'フォルダー名を変更できませんでした。もう一度お試しください。',
    ],
    deleteFailed: [
      '文件夹删除失败，请重试',
      '無法刪除資料夾，請再試一次',
      'Could not delete the folder. Try again.',
      'フォルダーを削除できませんでした。もう一度お試しください。',
    ],
    alreadyDeleted: [
      '该文件夹已被删除',
      '此資料夾已被刪除',
      'This folder has been deleted',
      'このフォルダーはすでに削除されています',
    ],
  },
})
