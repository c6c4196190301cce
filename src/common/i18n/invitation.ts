import { section } from './catalogue'

/** For apps that take a link only from the clipboard. */
export const invitation = section({
  linkCopiedBeforeOpen: [
    '分享链接已复制，请在应用中粘贴发送',
    '已複製分享連結，請在 App 中貼上並傳送',
    'Share link copied. Paste it in the app to send.',
    '共有リンクをコピーしました。アプリに貼り付けて送信してください。',
  ],
  appUnavailable: [
    '无法打开该应用，请手动打开并粘贴邀请',
    '無法開啟該 App，請手動開啟並貼上邀請',
    'Unable to open the app. Open it manually and paste the invitation.',
    'アプリを開けませんでした。アプリを開いて、招待を貼り付けてください。',
  ],
})
