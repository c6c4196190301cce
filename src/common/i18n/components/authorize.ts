/*
 * Texts for the dialog that asks for a permission or sends the user to the system settings when it
 * has to be turned on there. Microphone, calendar, camera, notifications, installing and photos
 * each have a title and a content, while the buttons are shared by all. The default title speaks
 * of file access, so a request for anything else needs a title of its own.
 */
import { section } from '../catalogue'

/**
 * The six permission contents in Chinese and Japanese quote the button goSetting word for word,
 * for example 去设置, 前往設定 and 設定を開く. Change that label and these contents have to change with it, or
 * they tell the user to tap a button that is not there. Nothing checks this, because the quoted
 * label is plain text and no placeholder.
 */
export const authorize = section({
  requestPermission: [
    '需要向您申请以下权限',
    '需要您允許以下權限',
    'Permission required',
    '許可が必要です',
  ],
  defaultTitle: ['文件管理权限', '檔案存取權限', 'File access', 'ファイルへのアクセス'],
  defaultContent: ['申请权限', '請允許存取', 'Request access', 'アクセスを許可してください'],
  reject: ['拒绝', '拒絕', "Don't allow", '許可しない'],
  agree: ['允许', '允許', 'Allow', '許可'],
  audioPermissionTitle: ['麦克风权限', '麥克風權限', 'Microphone access', 'マイクへのアクセス'],
  audioPermissionContent: [
    '录音功能需要访问麦克风权限，点击"去设置"将打开系统设置页面。',
    '錄音需要麥克風權限，請點選「前往設定」，在系統設定中開啟。',
    'Recording requires microphone access. Open Settings.',
    '録音にはマイクへのアクセスが必要です。「設定を開く」をタップして許可してください。',
  ],
  calendarPermissionTitle: ['日历权限', '日曆權限', 'Calendar access', 'カレンダーへのアクセス'],
  calendarPermissionContent: [
    '日历提醒功能需要访问日历权限，请点击“去设置”，在系统设置中开启日历权限。',
    '加入日曆提醒需要日曆權限，請點選「前往設定」，在系統設定中開啟。',
    'Calendar access is required to create reminders. Tap “Go to Settings” to enable calendar access in system settings.',
    'リマインダーの作成にはカレンダーへのアクセスが必要です。「設定を開く」をタップして許可してください。',
  ],
  cameraPermissionTitle: ['相机权限', '相機權限', 'Camera access', 'カメラへのアクセス'],
  cameraPermissionContent: [
    '拍照和扫码功能需要访问相机权限，请点击“去设置”，在系统设置中开启相机权限。',
    '拍照和掃描 QR 碼需要相機權限，請點選「前往設定」，在系統設定中開啟。',
    'Taking photos and scanning QR codes require camera access. Tap “Settings” to enable camera permission in system settings.',
    '写真の撮影や QR コードの読み取りにはカメラへのアクセスが必要です。「設定を開く」をタップして許可してください。',
  ],
  notificationPermissionTitle: ['通知权限', '通知權限', 'Notification permission', '通知の許可'],
  notificationPermissionContent: [
    '开启通知后可收到录音提醒和文件处理通知。请点击“去设置”开启通知。',
    '開啟通知後，可收到錄音提醒和檔案處理通知。請點選「前往設定」開啟通知。',
    'Enable notifications for recording reminders and file processing updates. Tap “Go to Settings” to turn them on.',
    '通知をオンにすると、録音リマインダーやファイル処理のお知らせを受け取れます。「設定を開く」をタップしてオンにしてください。',
  ],
  installPermissionTitle: ['安装权限', '安裝權限', 'Install permission', 'インストールの許可'],
  installPermissionContent: [
    '安装更新需要允许闻笺安装应用，请点击“去设置”开启此权限。',
    '安裝更新需要允許聞箋安裝應用程式，請點選「前往設定」開啟此權限。',
    'To install this update, allow Voxiny to install apps in system settings.',
    'アップデートするには、Voxiny にアプリのインストールを許可する必要があります。「設定を開く」をタップして許可してください。',
  ],
  photoLibraryPermissionTitle: ['相册权限', '相簿權限', 'Photo access', '写真へのアクセス'],
  photoLibraryPermissionContent: [
    '选择照片和视频需要访问相册权限，请点击“去设置”，在系统设置中开启相册权限。',
    '選擇照片和影片需要相簿權限，請點選「前往設定」，在系統設定中開啟。',
    'Choosing photos and videos requires photo access. Tap “Settings” to enable it in system settings.',
    '写真や動画の選択には写真へのアクセスが必要です。「設定を開く」をタップして許可してください。',
  ],
  goSetting: ['去设置', '前往設定', 'Settings', '設定を開く'],
  cancel: ['取消', '取消', 'Cancel', 'キャンセル'],
})
