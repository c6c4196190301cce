import { isSafari } from './device'
import { isInstalled } from './installed'
import { readStorage, writeStorage } from './storage'
import { showDialog } from './surfaces/dialog'
import { systemText } from './systemTexts'
import type { Text } from '@/texts'

const toldKey = 'storageMayBeCleared'

/** Asks the browser never to clear what the app has stored. It decides anew each time, by how much the app is used. */
export async function askForLastingStorage() {
  await navigator.storage.persist()
}

/** Where the browser has refused that, the user learns once what helps. */
export async function explainStorage() {
  const isLasting = await navigator.storage.persisted()
  if (isLasting || isInstalled() || readStorage(toldKey)) return
  writeStorage(toldKey, true)
  // In Safari, an installed app has a storage of its own, and would miss the recordings made before.
  const content = systemText(isSafari() ? uploadThem : installApp)
  showDialog({ title: systemText(title), content, cancelText: '' })
}

const title: Text = [
  '避免录音丢失',
  '避免錄音遺失',
  'Keep your recordings safe',
  '録音データを守るために',
]

const uploadThem: Text = [
  '设备空间不足或长时间未打开闻笺时，浏览器可能会清除录音。录音上传后就不会丢失，请尽快上传。',
  '裝置空間不足或長時間未開啟 Voxiny 時，瀏覽器可能會清除錄音。錄音上傳後就不會遺失，請盡快上傳。',
  'When your device runs low on space or you haven’t opened Voxiny for a while, the browser may delete them. Upload them soon: uploaded recordings are safe.',
  'デバイスの空き容量が少ないときや、Voxiny をしばらく開いていないときは、ブラウザーが録音データを削除することがあります。アップロードした録音は失われません。早めのアップロードをおすすめします。',
]

const installApp: Text = [
  '设备空间不足时，浏览器可能会清除录音。在浏览器菜单中选择“添加到主屏幕”，安装闻笺即可避免。',
  '裝置空間不足時，瀏覽器可能會清除錄音。在瀏覽器選單中選擇「加到主畫面」，安裝 Voxiny 即可避免。',
  'When your device runs low on space, the browser may delete them. Installing Voxiny prevents this: choose “Add to home screen” in the browser menu.',
  'デバイスの空き容量が少なくなると、ブラウザーが録音データを削除することがあります。ブラウザーのメニューで「ホーム画面に追加」を選び、Voxiny をインストールすると防げます。',
]
