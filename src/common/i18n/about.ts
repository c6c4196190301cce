/*
 * Texts for the page about the app, with the notices shown once the offline recording debug entry
 * or the region switch of the login screen is unlocked.
 */
import { section } from './catalogue'

/**
 * The order is Simplified Chinese, Traditional Chinese, English, Japanese; inLocale picks by
 * position, so swapped texts would still compile.
 */
export const about = section({
  title: ['关于我们', '關於我們', 'About Us', 'このアプリについて'],
  userAgree: ['用户协议', '服務條款', 'Terms of Service', '利用規約'],
  privacyPolicy: ['隐私政策', '隱私權政策', 'Privacy Policy', 'プライバシーポリシー'],
  offlineRecordingDebug: [
    '离线录音调试',
    '離線錄音偵錯',
    'Offline recording debug',
    'オフライン録音のデバッグ',
  ],
  offlineRecordingDebugUnlocked: [
    '离线录音调试入口已开启',
    '已開啟離線錄音偵錯',
    'Offline recording debug is now enabled',
    'オフライン録音のデバッグをオンにしました',
  ],
  loginRegionSwitchUnlocked: [
    '已开启登录页的大陆 / 国际切换入口',
    '已開啟登入頁面的地區切換（中國大陸 / 國際）',
    'Mainland China / International switch enabled on the login screen',
    'ログイン画面で中国本土とグローバルを切り替えられるようになりました',
  ],
})
