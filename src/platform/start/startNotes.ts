import { cancelLabel } from '../surfaces/labels'
import type { SystemText } from '../systemTexts'
import type { StartNote } from './startScreen'

const openLinkTitle: SystemText = {
  'zh-CN': '在“闻笺”中打开？',
  'zh-TW': '要在 Voxiny 中開啟嗎？',
  'en-US': 'Open in Voxiny?',
  'ja-JP': 'Voxiny で開きますか？',
}
const open: SystemText = { 'zh-CN': '打开', 'zh-TW': '開啟', 'en-US': 'Open', 'ja-JP': '開く' }

/** The question that phones ask before a link from outside opens an app. */
export const openLink: StartNote = {
  title: openLinkTitle,
  text: {
    'zh-CN': '有一个链接想要打开此应用。',
    'zh-TW': '有一個連結想要開啟此 App。',
    'en-US': 'A link wants to open the app.',
    'ja-JP': 'リンクがアプリを開こうとしています。',
  },
  yes: open,
  no: cancelLabel,
}

/** The same question while another tab is the app: yes also ends it there. */
export const openLinkHere: StartNote = {
  title: openLinkTitle,
  text: {
    'zh-CN': '闻笺已在另一个标签页中打开。如果在这里打开链接，那边会停止运行。',
    'zh-TW': 'Voxiny 已在另一個分頁中開啟。如果在這裡開啟連結，那邊會停止執行。',
    'en-US': 'Voxiny is open in another tab. If you open the link here, it stops there.',
    'ja-JP': 'Voxiny は別のタブで開いています。ここでリンクを開くと、別のタブでは停止します。',
  },
  yes: open,
  no: cancelLabel,
}

export const useHere: StartNote = {
  title: {
    'zh-CN': '在这里使用闻笺？',
    'zh-TW': '要在這裡使用 Voxiny 嗎？',
    'en-US': 'Use Voxiny here?',
    'ja-JP': 'ここで Voxiny を使いますか？',
  },
  text: {
    'zh-CN': '闻笺已在另一个标签页中打开。如果在这里使用，那边会停止运行。',
    'zh-TW': 'Voxiny 已在另一個分頁中開啟。如果在這裡使用，那邊會停止執行。',
    'en-US': 'Voxiny is open in another tab. If you use it here, it stops there.',
    'ja-JP': 'Voxiny は別のタブで開いています。ここで使うと、別のタブでは停止します。',
  },
  yes: { 'zh-CN': '在这里使用', 'zh-TW': '在這裡使用', 'en-US': 'Use here', 'ja-JP': 'ここで使う' },
}

const recordingTitle: SystemText = {
  'zh-CN': '正在另一个标签页中录音',
  'zh-TW': '正在另一個分頁中錄音',
  'en-US': 'Recording in another tab',
  'ja-JP': '別のタブで録音中です',
}

export const recording: StartNote = {
  title: recordingTitle,
  text: {
    'zh-CN': '录音结束后，就可以在这里使用闻笺。',
    'zh-TW': '錄音結束後，就可以在這裡使用 Voxiny。',
    'en-US': 'You can use Voxiny here once the recording has ended.',
    'ja-JP': '録音が終わると、ここで Voxiny を使えるようになります。',
  },
}

export const linkDeclined: StartNote = {
  title: recordingTitle,
  text: {
    'zh-CN': '现在无法打开链接。请在录音结束后重新打开。',
    'zh-TW': '目前無法開啟連結。請在錄音結束後重新開啟。',
    'en-US': 'The link can’t be opened now. Open it again once the recording has ended.',
    'ja-JP': '今はリンクを開けません。録音が終わってから、もう一度開いてください。',
  },
}

export const otherTabSilent: StartNote = {
  title: {
    'zh-CN': '另一个标签页没有响应',
    'zh-TW': '另一個分頁沒有回應',
    'en-US': 'The other tab doesn’t respond',
    'ja-JP': '別のタブが応答しません',
  },
  text: {
    'zh-CN': '请切换到那个标签页，或将其关闭，然后闻笺就会在这里打开。',
    'zh-TW': '請切換到那個分頁，或將它關閉，Voxiny 就會在這裡開啟。',
    'en-US': 'Switch to it or close it, and Voxiny opens here.',
    'ja-JP': 'そのタブに切り替えるか閉じると、ここで Voxiny が開きます。',
  },
}

export const startFailed: StartNote = {
  title: {
    'zh-CN': '闻笺无法启动',
    'zh-TW': '無法啟動 Voxiny',
    'en-US': 'Voxiny couldn’t start',
    'ja-JP': 'Voxiny を起動できませんでした',
  },
  text: {
    'zh-CN': '请检查网络连接和剩余存储空间，然后重试。',
    'zh-TW': '請檢查網路連線與剩餘儲存空間，然後再試一次。',
    'en-US': 'Check the connection and the free storage space, then try again.',
    'ja-JP': '接続と空き容量を確認してから、もう一度お試しください。',
  },
  yes: { 'zh-CN': '重试', 'zh-TW': '再試一次', 'en-US': 'Try again', 'ja-JP': 'もう一度試す' },
}
