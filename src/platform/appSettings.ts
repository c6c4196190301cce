import { showDialog } from './surfaces/dialog'
import { systemText } from './systemTexts'
import type { Text } from '@/texts'

const title: Text = [
  '在浏览器中开启权限',
  '在瀏覽器中開啟權限',
  'Allow access in your browser',
  'ブラウザーで許可する',
]

const content: Text = [
  '点击地址栏旁的图标，打开此网站的权限设置，允许所需的权限，然后返回这里重试。',
  '點選網址列旁的圖示，開啟此網站的權限設定，允許所需的權限，然後回到這裡再試一次。',
  'Tap the icon next to the address, open the permissions of this site, and allow what you need. Then try again here.',
  'アドレスバーの横のアイコンをタップして、このサイトの権限を開き、必要な項目を許可してください。その後、ここでもう一度お試しください。',
]

/**
 * No page can open the settings that a browser has for it, so this says where they are. They lie over
 * the page, which sees no return from them: callers that wait for one go on once this is read.
 */
export async function openAppSettings() {
  const options = { title: systemText(title), content: systemText(content), cancelText: '' }
  await showDialog(options).closed
}
