import { isInstalled } from './installed'
import { showDialog } from './surfaces/dialog'
import { systemText } from './systemTexts'
import type { Text } from '@/texts'

/** The browser's own offer to install the app. Not every browser makes one. */
interface InstallOffer extends Event {
  prompt(): Promise<{ outcome: 'accepted' | 'dismissed' }>
}

let offer: InstallOffer | undefined

addEventListener('beforeinstallprompt', (event) => {
  offer = event as InstallOffer
})

/**
 * Puts the app's icon on the home screen, whose menu records and imports at once. Where only the user
 * can do that, a dialog tells how. Answers whether the icon is new there.
 */
export async function pinToHomeScreen(): Promise<boolean> {
  const current = offer
  // It can be taken up only once.
  offer = undefined
  const answer = await current?.prompt().catch(() => undefined)
  if (answer) return answer.outcome === 'accepted'
  const content = systemText(isInstalled() ? howToUse : howToInstall)
  showDialog({ title: systemText(title), content, cancelText: '' })
  return false
}

const title: Text = ['添加到主屏幕', '加入主畫面', 'Add to Home Screen', 'ホーム画面に追加']

const howToUse: Text = [
  '闻笺已在主屏幕上。长按图标，即可直接录音或导入。',
  'Voxiny 已在主畫面上。長按圖示，即可直接錄音或匯入。',
  'Voxiny is on your home screen. Press and hold its icon to record or import right away.',
  'Voxiny はホーム画面にあります。アイコンを長押しすると、すぐに録音や読み込みができます。',
]

const howToInstall: Text = [
  '请在浏览器菜单中选择“添加到主屏幕”。添加后长按闻笺图标，即可直接录音或导入。',
  '請在瀏覽器選單中選擇「加入主畫面」。加入後長按 Voxiny 圖示，即可直接錄音或匯入。',
  'Choose “Add to Home screen” in your browser’s menu. Then press and hold the Voxiny icon to record or import right away.',
  'ブラウザーのメニューで「ホーム画面に追加」を選んでください。追加後は、Voxiny のアイコンを長押しすると、すぐに録音や読み込みができます。',
]
