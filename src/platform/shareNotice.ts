import { followShares } from './sharedFiles'
import { showWait } from './surfaces/loading'
import { showToast } from './surfaces/toast'
import { systemText } from './systemTexts'
import type { Text } from '@/texts'

/** From now on the user sees that files of another app are coming, or that they can't be read. */
export function showShareNotices() {
  followShares(async (arrival) => {
    const isReadable = await showWait(systemText(receiving), arrival)
    if (!isReadable) showToast({ title: systemText(unreadable) })
  })
}

const receiving: Text = [
  '正在接收文件…',
  '正在接收檔案…',
  'Receiving files…',
  'ファイルを受け取っています…',
]

const unreadable: Text = [
  '无法读取分享的文件',
  '無法讀取分享的檔案',
  'Couldn’t read the shared files',
  '共有されたファイルを読み込めませんでした',
]
