/*
 * Turns a refused write into a dialog that tells the user, in the language of the phone, what went
 * wrong and what to do. Nothing is shown until `showDiskNotices` has run; from then on, the kind
 * of refusal picks the text.
 */
import { tellRefusedWrites, type RefusedWrite } from './diskSpace'
import { showDialog } from './surfaces/dialog'
import { systemText } from './systemTexts'
import type { Text } from '@/texts'

/** From now on the user learns in a dialog that the disk took no more. */
export function showDiskNotices() {
  // Texts are looked up at the time of the refusal, not when the listening starts.
  tellRefusedWrites((refusal) => {
    const { title, content } = notices[refusal]
    showDialog({ title: systemText(title), content: systemText(content), cancelText: '' })
  })
}

/**
 * The record type demands a notice for every kind of refusal, so a new kind doesn't compile
 * without one. The languages go by position: Simplified Chinese, Traditional Chinese, English,
 * Japanese. The app is called 闻笺 in the first and Voxiny in the others.
 */
const notices: Record<RefusedWrite, { title: Text; content: Text }> = {
  'disk full': {
    title: ['存储空间不足', '儲存空間不足', 'Storage full', '空き容量が不足しています'],
    content: [
      '设备存储空间已满，新内容无法保存。请清理空间后重试。',
      '裝置儲存空間已滿，無法儲存新內容。請清出空間後再試一次。',
      'Your device has no room for new content. Free up some space, then try again.',
      '新しいデータを保存できません。不要なデータを削除してから、もう一度お試しください。',
    ],
  },
  'disk fault': {
    title: ['保存失败', '儲存失敗', 'Not saved', '保存できませんでした'],
    content: [
      '最新内容未能保存到设备。如果问题反复出现，请重新启动浏览器。',
      '最新內容未能儲存到裝置。如果問題持續發生，請重新啟動瀏覽器。',
      'Your latest changes couldn’t be saved on this device. If this keeps happening, restart your browser.',
      '最新の変更をデバイスに保存できませんでした。問題が続く場合は、ブラウザーを再起動してください。',
    ],
  },
  'no disk': {
    title: ['无法在此录音', '無法在此錄音', 'No recording here', 'ここでは録音できません'],
    content: [
      '浏览器不允许在此标签页中保存文件，因此无法录音或导入。如果正在使用无痕浏览，请在普通标签页中打开闻笺。',
      '瀏覽器不允許在此分頁中儲存檔案，因此無法錄音或匯入。如果正在使用私密瀏覽，請在一般分頁中開啟 Voxiny。',
      'The browser saves no files in this tab, so you can’t record or import. If you’re browsing privately, open Voxiny in a normal tab.',
      'このタブではブラウザーがファイルを保存しないため、録音や読み込みができません。プライベートブラウズ中の場合は、通常のタブで Voxiny を開いてください。',
    ],
  },
}
