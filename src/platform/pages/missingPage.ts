/*
 * Explains a page whose code did not load, in one of two ways. While the build is still in place,
 * a toast puts it down to the connection. Once the build has been replaced, a dialog offers a
 * restart instead, or only says to wait while a recording runs.
 */
import { isBuildReplaced } from '../offlineBuild'
import { isRecording } from '../singleCopy'
import { showDialog } from '../surfaces/dialog'
import { showToast } from '../surfaces/toast'
import { systemText } from '../systemTexts'
import type { Text } from '@/texts'

export const notLoaded: Text = [
  '页面打不开，请检查网络连接',
  '無法開啟頁面，請檢查網路連線',
  'The page can’t be opened. Check the connection.',
  'ページを開けません。接続を確認してください。',
]

const updated: Text = [
  '闻笺已更新',
  'Voxiny 已更新',
  'Voxiny has been updated',
  'Voxiny が更新されました',
]

const afterRestart: Text = [
  '重新启动后即可打开此页面。',
  '重新啟動後即可開啟此頁面。',
  'Restart it to open this page.',
  '再起動すると、このページを開けます。',
]

const afterRecording: Text = [
  '录音结束后即可打开此页面。',
  '錄音結束後即可開啟此頁面。',
  'You can open this page once the recording has ended.',
  '録音が終わると、このページを開けるようになります。',
]

const restart: Text = ['重新启动', '重新啟動', 'Restart', '再起動']

/** Tells why a page did not load, and helps when no connection will: an app may stay open for weeks. */
export async function explainMissingPage() {
  if (!(await isBuildReplaced())) {
    showToast({ title: systemText(notLoaded) })
    return
  }
  const title = systemText(updated)
  // A reload would cut the recording off, so this dialog returns without ever reaching the one
  // that can reload.
  if (isRecording()) {
    showDialog({ title, content: systemText(afterRecording), cancelText: '' })
    return
  }
  const question = { title, content: systemText(afterRestart), confirmText: systemText(restart) }
  // Any other answer leaves the app running as it is.
  if ((await showDialog(question).closed) === 'confirm') location.reload()
}
