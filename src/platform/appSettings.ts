import { showDialog } from './surfaces/dialog'
import { systemText, type SystemText } from './systemTexts'

const title: SystemText = {
  'zh-CN': '在浏览器中开启权限',
  'zh-TW': '在瀏覽器中開啟權限',
  'en-US': 'Allow access in your browser',
  'ja-JP': 'ブラウザーで許可する',
}

const content: SystemText = {
  'zh-CN': '点击地址栏旁的图标，打开此网站的权限设置，允许所需的权限，然后返回这里重试。',
  'zh-TW': '點選網址列旁的圖示，開啟此網站的權限設定，允許所需的權限，然後回到這裡再試一次。',
  'en-US':
    'Tap the icon next to the address, open the permissions of this site, and allow what you need. Then try again here.',
  'ja-JP':
    'アドレスバーの横のアイコンをタップして、このサイトの権限を開き、必要な項目を許可してください。その後、ここでもう一度お試しください。',
}

/** No page can open the settings that a browser has for it, so this says where they are. */
export function openAppSettings() {
  showDialog({ title: systemText(title), content: systemText(content), cancelText: '' })
}
