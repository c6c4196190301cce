/*
 * Holds the words of a record's page: its head, player, tabs, search, summary, to-dos, transcript
 * and translation. The groups have no selector of their own; messages.ts takes the section in
 * under `detail`, and screens ask for a text by its dotted path, such as `detail.player.back`. The
 * status lines for failed processing are written once and spread into both the summary and the
 * transcript group. Only the source line of a calendar entry has a placeholder, so it is the one
 * text here whose lookup must bring a value.
 */
import { section } from './catalogue'

/** The status lines of the summary and of the transcript, when the service could not process them. */
const processingFailed = section({
  failedRetry: [
    '处理失败，请提交重试',
    '處理失敗，請重試',
    'Failed. Please retry',
    '処理できませんでした。もう一度お試しください。',
  ],
  failedContact: [
    '处理失败，联系我们处理',
    '處理失敗，請聯絡客服',
    'Failed. Contact support',
    '処理できませんでした。サポートにお問い合わせください。',
  ],
  retry: ['提交重试', '重試', 'Retry', '再試行'],
  contact: ['联系我们', '聯絡客服', 'Contact Support', 'お問い合わせ'],
})

export const detail = section({
  aiDisclaimer: [
    '内容由AI生成，仅供参考',
    '內容由 AI 產生，僅供參考',
    'AI-generated, for reference only',
    'AI が生成した参考情報です',
  ],
  queryFailedBackHome: [
    '任务查询失败，回到首页',
    '檔案載入失敗，將返回首頁',
    'Failed to load task. Return to home.',
    'ファイルを読み込めませんでした。ホームに戻ります。',
  ],
  head: {
    apps: ['发送到应用', '傳送到應用程式', 'Send to apps', 'アプリに送信'],
    share: ['分享', '分享', 'Share', '共有'],
    menu: ['更多', '更多', 'More', 'その他'],
  },
  player: {
    comments: ['评论', '評論', 'Comments', 'コメント'],
    back: ['后退 5 秒', '倒退 5 秒', 'Back 5 seconds', '5秒戻る'],
    forward: ['前进 5 秒', '快轉 5 秒', 'Forward 5 seconds', '5秒進む'],
  },
  overwrite: {
    title: [
      '内容已被他人修改，要换成你的吗？',
      '內容已被他人修改，要換成你的嗎？',
      'Somebody changed this text. Replace it with yours?',
      '他の人がこの内容を変更しました。自分の内容で置き換えますか？',
    ],
    keep: ['暂不', '暫不', 'Not now', '今はしない'],
    replace: ['替换', '取代', 'Replace', '置き換える'],
  },
  tabs: {
    chapter: ['章节', '章節', 'Chapters', 'チャプター'],
  },
  edit: {
    placeholder: ['请输入名称...', '請輸入名稱...', 'Enter name...', '名前を入力...'],
    title: ['修改名称', '重新命名', 'Rename', '名前を変更'],
  },
  search: {
    placeholder: ['搜索逐字稿', '搜尋逐字稿', 'Search transcript', '文字起こしを検索'],
    toggleReplace: ['替换', '取代', 'Replace', '置換'],
    replacePlaceholder: ['替换为…', '取代為…', 'Replace with…', '置換後の文字…'],
    replaceOne: ['替换', '取代', 'Replace', '置換'],
    replaceAll: ['全部替换', '全部取代', 'Replace all', 'すべて置換'],
  },
  summary: {
    generating: ['纪要生成中...', '總結產生中...', 'Summary generating...', '要約を生成中...'],
    ...processingFailed,
  },
  todo: {
    inputPlaceholder: [
      '请输入事项...',
      '請輸入待辦事項...',
      'Enter todo list...',
      'タスクを入力...',
    ],
    descriptionPlaceholder: [
      '请输入待办描述（选填）...',
      '請輸入說明（選填）...',
      'Add a description (optional)...',
      '説明を入力（任意）...',
    ],
    save: ['保存待办', '儲存待辦', 'Save todo', 'タスクを保存'],
    saveChanges: ['保存变更', '儲存變更', 'Save changes', '変更を保存'],
    createTitle: ['新增待办', '新增待辦', 'New todo', 'タスクを追加'],
    editTitle: ['编辑待办', '編輯待辦', 'Edit todo', 'タスクを編集'],
    edit: ['修改事项', '編輯待辦', 'Edit todo list', 'タスクを編集'],
    delete: ['删除事项', '刪除待辦', 'Delete todo list', 'タスクを削除'],
    setDeadline: ['设置截止日期', '設定截止日期', 'Set due date', '期限を設定'],
    setDueTime: ['截止时间', '截止時間', 'Due date', '期限'],
    enableReminder: ['开启提醒', '開啟提醒', 'Enable reminder', '期限前に通知'],
    dueTimeTitle: ['截止时间', '截止時間', 'Due time', '期限'],
    noDueTimeHint: ['未设置', '未設定', 'Not set', '未設定'],
    addToCalendar: ['添加到日历提醒', '加入日曆提醒', 'Add to calendar', 'カレンダーに追加'],
    removeCalendar: [
      '移除日历提醒',
      '移除日曆提醒',
      'Remove calendar reminder',
      'カレンダーから削除',
    ],
    calendarAddedTag: ['已加入提醒', '已加入提醒', 'Reminder added', '通知あり'],
    calendarNeedDeadline: [
      '请先设置截止时间',
      '請先設定截止時間',
      'Set a due time first',
      '先に期限を設定してください',
    ],
    calendarAddSuccess: [
      '已添加到系统日历',
      '已加入日曆提醒',
      'Added to calendar',
      'カレンダーに追加しました',
    ],
    calendarAddFailed: [
      '添加日历提醒失败',
      '加入日曆提醒失敗',
      'Failed to add calendar reminder',
      'カレンダーに追加できませんでした',
    ],
    calendarRemoveSuccess: [
      '已移除日历提醒',
      '已移除日曆提醒',
      'Calendar reminder removed',
      'カレンダーから削除しました',
    ],
    calendarRemoveFailed: [
      '移除日历提醒失败',
      '移除日曆提醒失敗',
      'Failed to remove calendar reminder',
      'カレンダーから削除できませんでした',
    ],
    calendarSourceDesc: [
      '来自录音：{source}',
      '來自錄音：{source}',
      'From recording: {source}',
      '元の録音：{source}',
    ],
  },
  transliteration: {
    // The number of the speaker follows.
    speaker: ['发言人', '發言人', 'Speaker', '話者'],
    generating: ['转写生成中...', '轉寫中...', 'Transcribing...', '文字起こし中...'],
    ...processingFailed,
    empty: ['暂无转写信息', '暫無逐字稿', 'No transcript', '文字起こしはありません'],
    autoFollow: ['跟随播放', '跟隨播放', 'Follow playback', '再生位置に戻る'],
    editTitle: ['编辑逐字稿', '編輯逐字稿', 'Edit transcript', '文字起こしを編集'],
    editOriginalSection: ['原文', '原文', 'Original', '原文'],
    editTranslationSection: ['译文', '譯文', 'Translation', '訳文'],
    editPlaceholder: ['请输入原文', '請輸入原文', 'Enter text', '原文を入力'],
    editTranslationPlaceholder: ['请输入译文', '請輸入譯文', 'Enter translation', '訳文を入力'],
    editSave: ['保存', '儲存', 'Save', '保存'],
    editCancel: ['取消', '取消', 'Cancel', 'キャンセル'],
    copyEmpty: [
      '暂无可复制内容',
      '暫無可複製的內容',
      'Nothing to copy',
      'コピーできる内容がありません',
    ],
  },
  translation: {
    selectLanguageSection: ['翻译语言', '翻譯語言', 'Translation language', '翻訳先の言語'],
    languageSearchPlaceholder: [
      '搜索语言名称或代码',
      '搜尋語言名稱或代碼',
      'Search by name or code',
      '言語名またはコードで検索',
    ],
    languageSearchNoMatch: [
      '没有匹配的语言',
      '找不到符合的語言',
      'No matching languages',
      '該当する言語はありません',
    ],
    translatingConfirm: ['翻译中...', '翻譯中...', 'Translating...', '翻訳中...'],
    displayModeTitle: ['显示方式', '顯示方式', 'Display mode', '表示方法'],
    alreadyTranslatedTag: ['已译', '已翻譯', 'Translated', '翻訳済み'],
    displayModeBilingual: ['对照', '對照', 'Bilingual', '対訳'],
    displayModeOriginal: ['原文', '原文', 'Original', '原文'],
    displayModeTranslated: ['译文', '譯文', 'Translated', '訳文'],
    speakerDistinguishResetTranslation: [
      '区分发言人后，当前翻译内容会被重置，可重新翻译。是否继续？',
      '區分發言人後，目前的翻譯會被清除，之後可重新翻譯。要繼續嗎？',
      'After distinguishing speakers, the current translation content will be reset, and you can translate again. Continue?',
      '話者を識別すると、現在の翻訳は消去されます。識別後にもう一度翻訳できます。続けますか？',
    ],
  },
})
