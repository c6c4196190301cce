/*
 * Supplies what the start screen and the link dialog say while the app can't run here yet. A text
 * lists the same sentence in simplified Chinese, traditional Chinese, English and Japanese, in
 * that order. The buttons decide which answers can come: yes resolves the screen's promise with
 * true, no with false, and a note without either never resolves it. The screen compares notes by
 * identity, so they have to stay constants: a note built anew for each look would replace the
 * buttons every 500 ms.
 */
import { cancelLabel, tryAgainLabel } from '../surfaces/labels'
import type { Text } from '@/texts'
import type { StartNote } from './startScreen'

const openLinkTitle: Text = [
  '在“闻笺”中打开？',
  '要在 Voxiny 中開啟嗎？',
  'Open in Voxiny?',
  'Voxiny で開きますか？',
]
const open: Text = ['打开', '開啟', 'Open', '開く']

/** The question that phones ask before a link from outside opens an app. */
export const openLink: StartNote = {
  title: openLinkTitle,
  text: [
    '有一个链接想要打开此应用。',
    '有一個連結想要開啟此 App。',
    'A link wants to open the app.',
    'リンクがアプリを開こうとしています。',
  ],
  yes: open,
  no: cancelLabel,
}

/** The same question while another tab is the app: yes also ends it there. */
export const openLinkHere: StartNote = {
  title: openLinkTitle,
  text: [
    '闻笺已在另一个标签页中打开。如果在这里打开链接，那边会停止运行。',
    'Voxiny 已在另一個分頁中開啟。如果在這裡開啟連結，那邊會停止執行。',
    'Voxiny is open in another tab. If you open the link here, it stops there.',
    'Voxiny は別のタブで開いています。ここでリンクを開くと、別のタブでは停止します。',
  ],
  yes: open,
  no: cancelLabel,
}

/**
 * Has no second button, because a "no" makes the waiting tab leave for the closed page.
 */
export const useHere: StartNote = {
  title: [
    '在这里使用闻笺？',
    '要在這裡使用 Voxiny 嗎？',
    'Use Voxiny here?',
    'ここで Voxiny を使いますか？',
  ],
  text: [
    '闻笺已在另一个标签页中打开。如果在这里使用，那边会停止运行。',
    'Voxiny 已在另一個分頁中開啟。如果在這裡使用，那邊會停止執行。',
    'Voxiny is open in another tab. If you use it here, it stops there.',
    'Voxiny は別のタブで開いています。ここで使うと、別のタブでは停止します。',
  ],
  yes: ['在这里使用', '在這裡使用', 'Use here', 'ここで使う'],
}

const recordingTitle: Text = [
  '正在另一个标签页中录音',
  '正在另一個分頁中錄音',
  'Recording in another tab',
  '別のタブで録音中です',
]

/**
 * Needs no button: the waiting tab looks again every 500 ms and changes the note once the
 * recording lock is gone.
 */
export const recording: StartNote = {
  title: recordingTitle,
  text: [
    '录音结束后，就可以在这里使用闻笺。',
    '錄音結束後，就可以在這裡使用 Voxiny。',
    'You can use Voxiny here once the recording has ended.',
    '録音が終わると、ここで Voxiny を使えるようになります。',
  ],
}

/**
 * The waiting tab has dropped the link by the time this shows, so it must be opened again.
 */
export const linkDeclined: StartNote = {
  title: recordingTitle,
  text: [
    '现在无法打开链接。请在录音结束后重新打开。',
    '目前無法開啟連結。請在錄音結束後重新開啟。',
    'The link can’t be opened now. Open it again once the recording has ended.',
    '今はリンクを開けません。録音が終わってから、もう一度開いてください。',
  ],
}

/**
 * Comes up after 3000 ms while the request for the lock still stands in line, so closing the other
 * tab is enough and nothing is left to tap.
 */
export const otherTabSilent: StartNote = {
  title: [
    '另一个标签页没有响应',
    '另一個分頁沒有回應',
    'The other tab doesn’t respond',
    '別のタブが応答しません',
  ],
  text: [
    '请切换到那个标签页，或将其关闭，然后闻笺就会在这里打开。',
    '請切換到那個分頁，或將它關閉，Voxiny 就會在這裡開啟。',
    'Switch to it or close it, and Voxiny opens here.',
    'そのタブに切り替えるか閉じると、ここで Voxiny が開きます。',
  ],
}

/**
 * The button is the only way on: the page reloads once the note is answered.
 */
export const startFailed: StartNote = {
  title: [
    '闻笺无法启动',
    '無法啟動 Voxiny',
    'Voxiny couldn’t start',
    'Voxiny を起動できませんでした',
  ],
  text: [
    '请检查网络连接和剩余存储空间，然后重试。如果仍无法启动，请关闭浏览器后重新打开。',
    '請檢查網路連線與剩餘儲存空間，然後再試一次。如果仍無法啟動，請關閉瀏覽器後重新開啟。',
    'Check the connection and the free storage space, then try again. If that doesn’t help, close the browser and open it again.',
    '接続と空き容量を確認してから、もう一度お試しください。それでも起動しない場合は、ブラウザーを終了して開き直してください。',
  ],
  yes: tryAgainLabel,
}
