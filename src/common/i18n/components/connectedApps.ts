/*
 * Texts for sending an export to Notion, Google Docs, OneNote or Dropbox: connecting the account,
 * choosing a place, sending, and how it ended. Keys are flat and start with the app, and the
 * endings Connect, NotConnected, Loading, Exporting, ReconnectHint, ReconnectAction, ExportSuccess
 * and ExportFailed exist for all four. Other endings follow what the app calls its places, such as
 * Page, Folder or Section, or exist for some apps only, as LoadFailed does for Notion and OneNote.
 * A key put together from an app and an ending is therefore sure to exist only for the shared
 * ones.
 */
import { section } from '../catalogue'

/**
 * Shown for all four apps. The const assertion is needed because the text is declared outside the
 * call to section: without it the type would widen to string[], and the check on placeholders
 * could not read the four languages one by one.
 */
const loading = ['加载中…', '載入中…', 'Loading…', '読み込み中…'] as const

/**
 * Shared by Google and Dropbox, whose keys say folder while the text speaks only of a location, so
 * it also fits the root of the drive or of the app folder. Notion and OneNote name a page and a
 * section instead and have texts of their own.
 */
const selectLocation = [
  '选择导出位置',
  '選擇匯出位置',
  'Select export location',
  '保存先を選択',
] as const
/**
 * The button that goes with selectLocation, for the same two apps. Both speak of a location, so a
 * change of that word in one belongs in the other as well.
 */
const sendToLocation = [
  '发送到所选位置',
  '傳送到所選位置',
  'Send to selected location',
  '選択した保存先に送信',
] as const

// Each app's reconnectHint and reconnectAction are read as one sentence.
const folderIsMissing = [
  '找不到文件夹？试试',
  '找不到資料夾？試試',
  "Can't find the folder? Try ",
  'フォルダーが見つからない場合は',
] as const
/**
 * The second half of the sentence for all four apps, so it has to fit after the hint about a
 * folder, a page or a section alike. English gives "Can't find the folder? Try reconnecting": the
 * word starts in lower case, and the space before it comes from the end of the hint. The Chinese
 * and Japanese hints end without a space, as their sentences need none.
 */
const reconnect = ['重新连接', '重新連結', 'reconnecting', '再連携してください'] as const

/** The sheets that send an export to an app: the same texts for each, under the name of the app. */
export const connectedApps = section({
  sendToNotion: ['发送到 Notion', '傳送到 Notion', 'Send to Notion', 'Notion に送信'],
  notionSelectPage: ['选择页面', '選擇頁面', 'Select page', 'ページを選択'],
  notionSendToSelectedPage: [
    '发送到所选页面',
    '傳送到所選頁面',
    'Send to selected page',
    '選択したページに送信',
  ],
  notionConnect: ['连接 Notion', '連結 Notion', 'Connect Notion', 'Notion と連携'],
  notionNotConnected: [
    '尚未连接 Notion，请先授权',
    '尚未連結 Notion，請先授權',
    'Notion is not connected. Please authorize first.',
    'Notion と連携していません。先に連携を許可してください。',
  ],
  notionLoading: loading,
  notionExporting: [
    '正在发送到 Notion…',
    '正在傳送到 Notion…',
    'Sending to Notion…',
    'Notion に送信中…',
  ],
  notionNoPages: [
    '没有找到可用的页面',
    '找不到可用的頁面',
    'No pages found',
    '利用できるページがありません',
  ],
  notionReconnectHint: [
    '找不到页面？试试',
    '找不到頁面？試試',
    "Can't find a page? Try ",
    'ページが見つからない場合は',
  ],
  notionReconnectAction: reconnect,
  notionExportSuccess: [
    '已发送到 Notion',
    '已傳送到 Notion',
    'Sent to Notion',
    'Notion に送信しました',
  ],
  notionExportFailed: [
    '发送到 Notion 失败',
    '傳送到 Notion 失敗',
    'Failed to send to Notion',
    'Notion に送信できませんでした',
  ],
  notionLoadFailed: [
    '获取页面列表失败',
    '頁面清單載入失敗',
    'Failed to load pages',
    'ページの一覧を読み込めませんでした',
  ],

  sendToGoogle: [
    '发送到 Google Docs',
    '傳送到 Google Docs',
    'Send to Google Docs',
    'Google Docs に送信',
  ],
  googleSelectFolder: selectLocation,
  googleSendToSelectedFolder: sendToLocation,
  googleConnect: ['连接 Google', '連結 Google', 'Connect Google', 'Google と連携'],
  googleNotConnected: [
    '尚未连接 Google，请先授权',
    '尚未連結 Google，請先授權',
    'Google is not connected. Please authorize first.',
    'Google と連携していません。先に連携を許可してください。',
  ],
  googleLoading: loading,
  googleExporting: [
    '正在发送到 Google Docs…',
    '正在傳送到 Google Docs…',
    'Sending to Google Docs…',
    'Google Docs に送信中…',
  ],
  googleReconnectHint: folderIsMissing,
  googleReconnectAction: reconnect,
  googleExportSuccess: [
    '已发送到 Google Docs',
    '已傳送到 Google Docs',
    'Sent to Google Docs',
    'Google Docs に送信しました',
  ],
  googleExportFailed: [
    '发送到 Google Docs 失败',
    '傳送到 Google Docs 失敗',
    'Failed to send to Google Docs',
    'Google Docs に送信できませんでした',
  ],
  googleMyDriveRoot: [
    '我的云端硬盘（根目录）',
    '我的雲端硬碟（根目錄）',
    'My Drive (root)',
    'マイドライブ（ルート）',
  ],

  sendToOneNote: ['发送到 OneNote', '傳送到 OneNote', 'Send to OneNote', 'OneNote に送信'],
  onenoteSelectSection: [
    '选择导出分区',
    '選擇匯出區段',
    'Select export section',
    '保存先のセクションを選択',
  ],
  onenoteSendToSelectedSection: [
    '发送到所选分区',
    '傳送到所選區段',
    'Send to selected section',
    '選択したセクションに送信',
  ],
  onenoteConnect: ['连接 Microsoft', '連結 Microsoft', 'Connect Microsoft', 'Microsoft と連携'],
  onenoteNotConnected: [
    '尚未连接 Microsoft，请先授权',
    '尚未連結 Microsoft，請先授權',
    'Microsoft is not connected. Please authorize first.',
    'Microsoft と連携していません。先に連携を許可してください。',
  ],
  onenoteLoading: loading,
  onenoteExporting: [
    '正在发送到 OneNote…',
    '正在傳送到 OneNote…',
    'Sending to OneNote…',
    'OneNote に送信中…',
  ],
  onenoteCreateSectionFirst: [
    '请先在 OneNote 账户中创建分区，然后重新打开此弹窗',
    '請先在 OneNote 中建立區段，再重新開啟此視窗',
    'Please create a section in your OneNote account first, then reopen this dialog',
    '先に OneNote でセクションを作成してから、この画面を開き直してください',
  ],
  onenoteReconnectHint: [
    '找不到分区？试试',
    '找不到區段？試試',
    "Can't find the section? Try ",
    'セクションが見つからない場合は',
  ],
  onenoteReconnectAction: reconnect,
  onenoteExportSuccess: [
    '已发送到 OneNote',
    '已傳送到 OneNote',
    'Sent to OneNote',
    'OneNote に送信しました',
  ],
  onenoteExportFailed: [
    '发送到 OneNote 失败',
    '傳送到 OneNote 失敗',
    'Failed to send to OneNote',
    'OneNote に送信できませんでした',
  ],
  onenoteLoadFailed: [
    '获取 OneNote 位置失败',
    'OneNote 位置載入失敗',
    'Failed to load OneNote locations',
    'OneNote の保存先を読み込めませんでした',
  ],

  sendToDropbox: ['发送到 Dropbox', '傳送到 Dropbox', 'Send to Dropbox', 'Dropbox に送信'],
  dropboxSelectFolder: selectLocation,
  dropboxSendToSelectedFolder: sendToLocation,
  dropboxConnect: ['连接 Dropbox', '連結 Dropbox', 'Connect Dropbox', 'Dropbox と連携'],
  dropboxNotConnected: [
    '尚未连接 Dropbox，请先授权',
    '尚未連結 Dropbox，請先授權',
    'Dropbox is not connected. Please authorize first.',
    'Dropbox と連携していません。先に連携を許可してください。',
  ],
  dropboxLoading: loading,
  dropboxExporting: [
    '正在发送到 Dropbox…',
    '正在傳送到 Dropbox…',
    'Sending to Dropbox…',
    'Dropbox に送信中…',
  ],
  dropboxSaveHint: [
    '文件将保存到 Dropbox 的「应用/Voxiny」下，按「年-月」自动归档',
    '檔案會儲存到 Dropbox 的「應用程式/Voxiny」，並依「年-月」自動歸檔',
    'Files are saved under Apps/Voxiny in Dropbox, auto-filed by year-month',
    'ファイルは Dropbox の「アプリ/Voxiny」に保存され、年月ごとに自動で整理されます',
  ],
  dropboxReconnectHint: folderIsMissing,
  dropboxReconnectAction: reconnect,
  dropboxExportSuccess: [
    '已发送到 Dropbox',
    '已傳送到 Dropbox',
    'Sent to Dropbox',
    'Dropbox に送信しました',
  ],
  dropboxExportFailed: [
    '发送到 Dropbox 失败',
    '傳送到 Dropbox 失敗',
    'Failed to send to Dropbox',
    'Dropbox に送信できませんでした',
  ],
  dropboxAppRoot: [
    '应用文件夹根目录（/Apps/Voxiny）',
    '應用程式資料夾根目錄（/Apps/Voxiny）',
    'App folder root (/Apps/Voxiny)',
    'アプリフォルダーのルート（/Apps/Voxiny）',
  ],
})
