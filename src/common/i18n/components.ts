/*
 * Gathers the texts of the widgets that several screens can share into one section, a group for
 * each widget. The larger groups come from files of their own and are put in by shorthand, so the
 * name of the import is also the key: renaming the import of network would move all of its texts
 * to another key. The smaller groups are written out in place. The call to section checks both
 * kinds alike, going down through the nested groups, and returns the same object with all four
 * languages still in it; inLocale later takes one of them.
 */
import { section } from './catalogue'
import { authorize } from './components/authorize'
import { convert } from './components/convert'
import { network } from './components/network'
import { recordItem } from './components/recordItem'

/**
 * Placeholders must have the same names in all four languages but may stand in any order:
 * deadlineDisplay starts with the year in Chinese and Japanese and has it third in English. With
 * month 3, day 5 and weekday Fri, dateColumn gives "3/5 Fri" in English. Neither template pads its
 * numbers, and the percent sign in downloading is part of the text, so progress comes without one.
 * Some keys share their wording, such as pending and loading of refreshBottom in English and
 * Japanese; they stay separate because the Chinese texts differ.
 */
export const components = section({
  authorize,
  convert,
  editText: {
    defaultPlaceholder: ['请输入内容', '請輸入內容', 'Enter text', 'テキストを入力'],
    defaultBtn: ['确认', '確認', 'Confirm', 'OK'],
    defaultTitle: ['编辑', '編輯', 'Edit', '編集'],
  },
  datetimePicker: {
    startTime: ['开始时间', '開始時間', 'Start time', '開始日時'],
    today: ['今天', '今天', 'Today', '今日'],
    hourUnit: ['时', '時', 'h', '時'],
    minuteUnit: ['分', '分', 'm', '分'],
    dateColumn: [
      '{month}月{day}日 {weekday}',
      '{month}月{day}日 {weekday}',
      '{month}/{day} {weekday}',
      '{month}月{day}日（{weekday}）',
    ],
    yearOption: ['{year}年', '{year}年', '{year}', '{year}年'],
    monthOption: ['{month}月', '{month}月', '{month}', '{month}月'],
    dayOption: ['{day}日', '{day}日', '{day}', '{day}日'],
    deadlineDisplay: [
      '{year}年{month}月{day}日 {hour}时{minute}分',
      '{year}年{month}月{day}日 {hour}:{minute}',
      '{month}/{day}/{year} {hour}:{minute}',
      '{year}年{month}月{day}日 {hour}:{minute}',
    ],
  },
  overview: {
    title: ['录音速览', '錄音速覽', 'Recording overview', '録音の概要'],
    generating: ['速览生成中...', '速覽產生中...', 'Generating overview...', '概要を生成中...'],
    complete: ['完成录音', '完成錄音', 'Complete recording', '録音を完了'],
    hint: [
      '完成后，"录音速览"内容在录音详情中展示',
      '完成後，可在錄音詳情中查看速覽',
      'View in recording details',
      '完了後は、録音の詳細画面で確認できます',
    ],
    confirmComplete: [
      '录音速览生成中，是否要完成录音？完成后可去录音详情页查看。',
      '錄音速覽產生中，確定要完成錄音嗎？完成後可在錄音詳情中查看。',
      'Overview generating. Complete recording? View in details after.',
      '概要を生成中です。録音を完了しますか？完了後は、録音の詳細画面で確認できます。',
    ],
    generateFailed: [
      '速览生成暂时没有返回内容，录音已保存，可稍后在详情页重新生成。',
      '目前無法產生速覽。錄音已儲存，稍後可在錄音詳情中重新產生。',
      'No overview content was returned. The recording is saved. You can regenerate it later in details.',
      '概要を生成できませんでした。録音は保存されています。後で録音の詳細画面からもう一度生成できます。',
    ],
  },
  recordItem,
  upgrade: {
    upgradeNow: ['升级', '更新', 'Upgrade', 'アップデート'],
    backgroundDownload: [
      '后台下载',
      '背景下載',
      'Download in background',
      'バックグラウンドでダウンロード',
    ],
    downloading: [
      '下载中 {progress}%',
      '下載中 {progress}%',
      'Downloading {progress}%',
      'ダウンロード中 {progress}%',
    ],
    installNow: ['安装更新', '安裝更新', 'Install update', 'インストール'],
    retryDownload: ['重新下载', '重新下載', 'Retry download', '再ダウンロード'],
    downloadUnavailable: [
      '暂时无法下载更新，请稍后重试',
      '暫時無法下載更新，請稍後再試',
      'Update download is unavailable. Try again later.',
      'アップデートをダウンロードできません。しばらくしてからもう一度お試しください。',
    ],
    installFailed: [
      '无法启动安装，请重试',
      '無法開始安裝，請重試',
      'Cannot start installation. Please try again.',
      'インストールを開始できませんでした。もう一度お試しください。',
    ],
    savedTitle: ['更新包已保存', '更新檔已儲存', 'Update file saved', '更新ファイルを保存しました'],
    savedContent: [
      '浏览器无法安装应用。请在安卓手机上打开下载的文件进行安装。',
      '瀏覽器無法安裝應用程式。請在 Android 手機上開啟下載的檔案進行安裝。',
      'A browser can’t install apps. Open the downloaded file on an Android phone to install it.',
      'ブラウザーではアプリをインストールできません。ダウンロードしたファイルを Android スマートフォンで開いてください。',
    ],
  },
  historyList: {
    searchPlaceholder: ['搜索文件', '搜尋檔案', 'Search files', 'ファイルを検索'],
    noSearchResult: ['暂无相关内容', '暫無相關內容', 'No results', '該当する項目はありません'],
    cancelSelect: ['取消选择', '取消選取', 'Cancel', '選択を解除'],
    confirm: ['确认', '確認', 'Confirm', '確定'],
    maxSelect: [
      '最多选择{count}个',
      '最多可選取{count}個',
      'Max {count} selected',
      '選択できるのは{count}件までです',
    ],
  },
  folderList: {
    createFolder: ['创建文件夹', '建立資料夾', 'Create Folder', 'フォルダーを作成'],
    moveToFolder: ['移动到文件夹', '移至資料夾', 'Move to Folder', 'フォルダーに移動'],
    creating: ['创建中...', '建立中...', 'Creating...', '作成中...'],
    createSuccess: ['创建文件夹成功', '已建立資料夾', 'Folder created', 'フォルダーを作成しました'],
    folderNamePlaceholder: [
      '请输入文件夹名称',
      '請輸入資料夾名稱',
      'Enter folder name',
      'フォルダー名を入力',
    ],
  },
  refreshBox: {
    continuePull: ['继续下拉执行刷新', '下拉即可重新整理', 'Pull to refresh', '引っ張って更新'],
    releaseRefresh: ['松开刷新内容', '放開即可重新整理', 'Release to refresh', '指を離して更新'],
    refreshing: ['刷新中', '重新整理中', 'Refreshing', '更新中'],
  },
  refreshBottom: {
    pending: ['待加载...', '等待載入...', 'Loading...', '読み込み中...'],
    loading: ['加载中...', '載入中...', 'Loading...', '読み込み中...'],
    noMore: ['到底了...', '沒有更多內容了', 'No more', 'これ以上はありません'],
  },
  delete: {
    title: ['确认删除', '確認刪除', 'Confirm deletion', 'ファイルを削除しますか？'],
    desc: [
      '此操作无法撤回，请谨慎操作',
      '刪除後無法復原，請謹慎操作',
      'Cannot be undone',
      'この操作は元に戻せません',
    ],
    content: [
      '包含内容：源文件、文件纪要总结、文件文字稿、文件备忘录及速览、文件待办、及所关联的AI对话',
      '包含內容：原始檔案、總結、逐字稿、備註、速覽、待辦，以及相關的 AI 對話',
      'Includes: source file, summary, transcript, notes, overview, todos, and AI chats',
      '削除される内容：元のファイル、要約、文字起こし、メモ、概要、タスク、関連する AI チャット',
    ],
    privacy: [
      '闻笺时刻守护你的隐私安全',
      '聞箋時刻守護您的隱私',
      'Your privacy is protected',
      'Voxiny がプライバシーを守ります',
    ],
    cloudSync: [
      '文件删除后云端存储将同步删除以上内容',
      '檔案刪除後，雲端也會同步刪除以上內容',
      'Cloud storage will sync and delete this content',
      'クラウド上のデータも同時に削除されます',
    ],
    cancel: ['取消', '取消', 'Cancel', 'キャンセル'],
    confirm: ['确认删除', '確認刪除', 'Delete', '削除する'],
  },
  network,
  sort: {
    fileSource: ['文件来源', '檔案來源', 'File Source', 'ファイルの種類'],
    fileSort: ['文件排序', '檔案排序', 'File Sort', '並べ替え'],
    folderSortByCreateTime: [
      '按创建时间排序',
      '依建立時間排序',
      'Sort by Create Time',
      '作成日時で並べ替え',
    ],
    folderCreateTimeDesc: ['从新到旧', '由新到舊', 'Newest to Oldest', '新しい順'],
    folderSortByModifyTime: [
      '按修改时间排序',
      '依修改時間排序',
      'Sort by Modify Time',
      '更新日時で並べ替え',
    ],
    folderModifyTimeDesc: [
      '最近修改优先',
      '最近修改優先',
      'Recently Modified to Oldest',
      '更新日が新しい順',
    ],
    folderFileAddTime: ['添加时间', '加入時間', 'Add Time', '追加日時'],
    folderFileAddTimeDesc: [
      '最近添加优先',
      '最近加入優先',
      'Recently Added to Oldest',
      '追加日が新しい順',
    ],
    folderFileCreateTime: ['创建时间', '建立時間', 'Create Time', '作成日時'],
    folderFileCreateTimeDesc: ['从新到旧', '由新到舊', 'Newest to Oldest', '新しい順'],
    fileFromNearToFar: ['从新到旧', '由新到舊', 'From Recent to Old', '新しい順'],
    fileFromFarToNear: ['从旧到新', '由舊到新', 'From Old to Recent', '古い順'],
  },
})
