import { onPermissionRequest } from '@/platform/permissions'
import { hidePermissionRequestTip, showPermissionRequestTip } from '@/platform/plugins/ts-utils'

const labels = new Map([
  ['android.permission.RECORD_AUDIO', '麦克风'],
  ['android.permission.POST_NOTIFICATIONS', '通知'],
  ['android.permission.READ_CALENDAR', '日历'],
  ['android.permission.WRITE_CALENDAR', '日历'],
  ['android.permission.CAMERA', '相机'],
  ['android.permission.READ_EXTERNAL_STORAGE', '文件存储'],
  ['android.permission.WRITE_EXTERNAL_STORAGE', '文件存储'],
  ['android.permission.READ_MEDIA_IMAGES', '照片'],
  ['android.permission.READ_MEDIA_VIDEO', '视频'],
  ['android.permission.READ_MEDIA_VISUAL_USER_SELECTED', '照片和视频'],
  ['android.permission.READ_MEDIA_AUDIO', '音频文件'],
])

const purposes = new Map([
  ['麦克风', '进行录音'],
  ['通知', '发送录音提醒和文件处理通知'],
  ['日历', '添加和管理日历提醒'],
  ['相机', '扫描登录二维码或拍摄并上传照片'],
  ['文件存储', '选择和上传文件'],
  ['照片', '选择和上传照片'],
  ['视频', '选择和上传视频'],
  ['照片和视频', '选择和上传照片或视频'],
  ['音频文件', '选择和上传音频文件'],
])

/** What the system asks the user for just now, in the order in which it began to. */
const pending = new Set<string>()
let shownTip = ''
let stopListening = () => {}

/** Explains each permission while the system asks for it: the system doesn't say why. */
export function installPermissionRequestTips() {
  stopListening()
  pending.clear()
  updatePermissionTip()
  stopListening = onPermissionRequest({
    confirm(names) {
      for (const name of names) if (labels.has(name)) pending.add(name)
      updatePermissionTip()
    },
    complete(names) {
      for (const name of names) pending.delete(name)
      updatePermissionTip()
    },
  })
}

function updatePermissionTip() {
  const asked = [...new Set([...pending].map((name) => labels.get(name) ?? ''))]
  const title = asked.length ? `访问${asked.join('、')}权限申请说明：` : ''
  const body = asked
    .map((label) => `闻笺正在申请访问${label}权限，${purposes.get(label)}。`)
    .join('\n')
  if (title + body === shownTip) return
  shownTip = title + body
  if (title) showPermissionRequestTip(title, body)
  else hidePermissionRequestTip()
}
