/*
 * Shows one tip that covers the permissions being asked for at the moment, in the language of the
 * app. Names enter a pending set when a request begins and leave it when it ends, and after each
 * change the tip is worked out anew from that set. Names that share a group object give a single
 * line. The last text shown is remembered, so the platform is called only when the text differs.
 */
import { textIn, type Text } from '@/texts'
import { currentLocale } from '../i18n'
import { onPermissionRequest } from '@/platform/permissions'
import { hidePermissionRequestTip, showPermissionRequestTip } from '@/platform/plugins/ts-utils'

interface Group {
  label: Text
  /** What the user can do with it. */
  purpose: Text
}

const group = (label: Text, purpose: Text): Group => ({ label, purpose })

/**
 * One object for reading and writing: the tip drops repeats by identity, so two equal but separate
 * groups would be listed twice.
 */
const calendar = group(
  ['日历', '日曆', 'the calendar', 'カレンダー'],
  [
    '添加和管理日历提醒',
    '新增和管理日曆提醒',
    'add and manage reminders',
    'リマインダーを管理する',
  ],
)
const files = group(
  ['文件存储', '檔案', 'files', 'ファイル'],
  [
    '选择和上传文件',
    '選擇和上傳檔案',
    'choose and upload them',
    'ファイルを選んでアップロードする',
  ],
)

/**
 * Keyed by the system's names for permissions. A name without an entry here is never explained.
 */
const groups = new Map([
  [
    'android.permission.RECORD_AUDIO',
    group(
      ['麦克风', '麥克風', 'the microphone', 'マイク'],
      ['进行录音', '進行錄音', 'record', '録音する'],
    ),
  ],
  [
    'android.permission.POST_NOTIFICATIONS',
    group(
      ['通知', '通知', 'notifications', '通知'],
      [
        '发送录音提醒和文件处理通知',
        '傳送錄音提醒和檔案處理通知',
        'hear about recordings and processed files',
        '録音やファイル処理をお知らせする',
      ],
    ),
  ],
  ['android.permission.READ_CALENDAR', calendar],
  ['android.permission.WRITE_CALENDAR', calendar],
  [
    'android.permission.CAMERA',
    group(
      ['相机', '相機', 'the camera', 'カメラ'],
      [
        '扫描登录二维码或拍摄并上传照片',
        '掃描登入 QR 碼或拍攝並上傳照片',
        'scan sign-in codes and take photos to upload',
        'ログイン用 QR コードの読み取りや写真の撮影をする',
      ],
    ),
  ],
  ['android.permission.READ_EXTERNAL_STORAGE', files],
  ['android.permission.WRITE_EXTERNAL_STORAGE', files],
  [
    'android.permission.READ_MEDIA_IMAGES',
    group(
      ['照片', '照片', 'photos', '写真'],
      [
        '选择和上传照片',
        '選擇和上傳照片',
        'choose and upload them',
        '写真を選んでアップロードする',
      ],
    ),
  ],
  [
    'android.permission.READ_MEDIA_VIDEO',
    group(
      ['视频', '影片', 'videos', '動画'],
      [
        '选择和上传视频',
        '選擇和上傳影片',
        'choose and upload them',
        '動画を選んでアップロードする',
      ],
    ),
  ],
  [
    'android.permission.READ_MEDIA_VISUAL_USER_SELECTED',
    group(
      ['照片和视频', '照片和影片', 'photos and videos', '写真と動画'],
      [
        '选择和上传照片或视频',
        '選擇和上傳照片或影片',
        'choose and upload them',
        '写真や動画を選んでアップロードする',
      ],
    ),
  ],
  [
    'android.permission.READ_MEDIA_AUDIO',
    group(
      ['音频文件', '音訊檔案', 'audio files', '音声ファイル'],
      [
        '选择和上传音频文件',
        '選擇和上傳音訊檔案',
        'choose and upload them',
        '音声ファイルを選んでアップロードする',
      ],
    ),
  ],
])

const title: Text = [
  '访问{labels}权限申请说明：',
  '存取{labels}權限的說明：',
  'About access to {labels}:',
  '{labels}へのアクセスについて：',
]
const reason: Text = [
  '闻笺正在申请访问{label}权限，{purpose}。',
  '聞箋正在要求存取{label}的權限，以便{purpose}。',
  'Voxiny asks for access to {label}, so that you can {purpose}.',
  'Voxiny は、{purpose}ために{label}へのアクセスを求めています。',
]

/** What the system asks the user for just now, in the order in which it began to. */
const pending = new Set<string>()
/**
 * Heading and body of the tip on screen, joined; empty while none is shown.
 */
let shownTip = ''
/**
 * Does nothing until the first install puts the real function here.
 */
let stopListening = () => {}

/** Explains each permission while the system asks for it: the system doesn't say why. */
export function installPermissionRequestTips() {
  // The old listener goes first, so that a second install doesn't leave two of them changing the
  // same set. Emptying the set and updating then hides a tip left from before.
  stopListening()
  pending.clear()
  updatePermissionTip()
  stopListening = onPermissionRequest({
    confirm(names) {
      // Names without a group are kept out of the set. Since it is a set, a name confirmed twice
      // still ends with one completion.
      for (const name of names) if (groups.has(name)) pending.add(name)
      updatePermissionTip()
    },
    complete(names) {
      for (const name of names) pending.delete(name)
      updatePermissionTip()
    },
  })
}

/**
 * Works out the whole tip from the pending names, then shows, replaces or hides it. It must run
 * after every change to the set.
 */
function updatePermissionTip() {
  // Read at each update, so a change of language reaches the tip with the next confirm or complete
  // that changes its text.
  const locale = currentLocale()
  // With READ_CALENDAR, WRITE_CALENDAR and RECORD_AUDIO pending, the names give calendar,
  // calendar, microphone, and the set leaves calendar and microphone in that order.
  const asked = [...new Set([...pending].flatMap((name) => groups.get(name) ?? []))]
  const labels = asked.map(({ label }) => textIn(locale, label))
  const separator = locale === 'en-US' ? ', ' : '、'
  const heading = asked.length ? textIn(locale, title, { labels: labels.join(separator) }) : ''
  const body = asked
    .map(({ label, purpose }) => {
      const words = { label: textIn(locale, label), purpose: textIn(locale, purpose) }
      return textIn(locale, reason, words)
    })
    .join('\n')
  // When one of two calendar names completes, the text is unchanged and the tip stays untouched.
  // With nothing pending and nothing shown, both sides are empty and no hide is sent.
  if (heading + body === shownTip) return
  shownTip = heading + body
  if (heading) showPermissionRequestTip(heading, body)
  else hidePermissionRequestTip()
}
