/*
 * Supplies the words for a phone that approves a sign-in on another device. They follow the user
 * from the scan entry to a confirmation page that names the kind of device, and then to feedback
 * on the outcome. The table is private to the module; callers get it in one language through the
 * select function. The instruction warns against approving a request that someone else started,
 * and a translation must keep that warning, since approval can hand over the account.
 */
import type { Locale } from '@/texts'
import { inLocale, section, type InLocale } from './catalogue'

/** Words about signing in to another device with the phone. */
const texts = section({
  scanMenu: ['扫一扫', '掃一掃', 'Scan QR code', 'QRスキャン'],
  title: ['登录闻笺', '登入聞箋', 'Sign in to Voxiny', 'Voxiny にログイン'],
  instruction: [
    '你的闻笺账号正在其他设备上登录，请确认是你本人操作。非本人可能会导致账号被盗用',
    '你的聞箋帳號正在其他裝置上登入，請確認是你本人操作。若非本人操作，帳號可能遭到盜用。',
    'Your Voxiny account is being used to sign in on another device. Confirm only if you started this sign-in. Approving someone else’s request could compromise your account.',
    '別の端末で Voxiny アカウントへのログインが要求されています。ご自身で操作した場合のみ承認してください。心当たりのない要求を承認すると、アカウントが不正利用されるおそれがあります。',
  ],
  device: ['登录设备', '登入裝置', 'Device', 'ログイン端末'],
  confirm: ['确认登录', '確認登入', 'Confirm sign-in', 'ログインを確認'],
  cancel: ['取消登录', '取消登入', 'Cancel sign-in', 'ログインをキャンセル'],
  platforms: {
    web: ['网页', '網頁', 'Web', 'Web'],
    desktop: ['桌面客户端', '桌面應用程式', 'Desktop app', 'デスクトップアプリ'],
    mac: ['Mac 客户端', 'Mac 應用程式', 'Mac app', 'Mac アプリ'],
    windows: ['Windows 客户端', 'Windows 應用程式', 'Windows app', 'Windows アプリ'],
  },
  feedback: {
    invalid: [
      '请扫描电脑端闻笺登录页的二维码',
      '請掃描電腦版聞箋登入頁面的 QR 碼',
      'Scan a QR code from the Voxiny sign-in screen on your computer',
      'パソコンの Voxiny ログイン画面に表示された QR コードを読み取ってください',
    ],
    deployment: [
      '二维码与当前账号的地区或环境不一致，请切换后重扫',
      'QR 碼與目前帳號的地區或環境不一致，請切換後重新掃描',
      'This code is for a different region or environment. Switch and scan again.',
      'QR コードの地域または環境が異なります。切り替えてから再度読み取ってください。',
    ],
    scannerFailed: [
      '无法打开扫一扫，请重试',
      '無法開啟掃描，請重試',
      'Could not open the scanner. Try again.',
      'スキャナーを開けませんでした。もう一度お試しください。',
    ],
    offline: [
      '网络未连接，请联网后重试',
      '網路未連線，請連線後重試',
      'You’re offline. Connect to the internet and try again.',
      'オフラインです。ネットワークに接続してから再度お試しください。',
    ],
    retry: [
      '请求未完成，请重试',
      '請求尚未完成，請重試',
      'The request did not complete. Try again.',
      'リクエストが完了しませんでした。もう一度お試しください。',
    ],
    expired: [
      '二维码已过期，请在电脑上刷新后重扫',
      'QR 碼已過期，請在電腦上重新整理後掃描',
      'This code has expired. Refresh it on your computer and scan again.',
      'QR コードの有効期限が切れました。パソコンで更新してから再度読み取ってください。',
    ],
    conflict: [
      '登录状态已变化，请查看电脑，或刷新二维码后重扫',
      '登入狀態已變更，請查看電腦，或重新整理 QR 碼後掃描',
      'The sign-in status changed. Check your computer or refresh the code and scan again.',
      'ログインの状態が変わりました。パソコンを確認するか、QR コードを更新してください。',
    ],
    rateLimited: [
      '操作太频繁，请稍后重试',
      '操作太頻繁，請稍後重試',
      'Too many attempts. Try again later.',
      '操作が多すぎます。しばらくしてから再度お試しください。',
    ],
    loginAgain: [
      '请重新登录闻笺后扫码',
      '請重新登入聞箋後掃描',
      'Sign in to Voxiny again, then scan the code',
      'Voxiny に再度ログインしてから QR コードを読み取ってください',
    ],
    disabled: [
      '扫码登录暂不可用，请在电脑上使用其他方式登录',
      '掃碼登入暫時無法使用，請在電腦上用其他方式登入',
      'QR sign-in is unavailable. Use another sign-in method on your computer.',
      'QR コードでログインできません。パソコンで別の方法をお試しください。',
    ],
    accountUnavailable: [
      '当前账号无法授权扫码登录',
      '目前帳號無法授權掃碼登入',
      'This account cannot authorize QR sign-in',
      'このアカウントでは QR ログインを承認できません',
    ],
    identityChanged: [
      '账号或空间已切换，请重新扫码',
      '帳號或空間已切換，請重新掃描',
      'Your account or workspace changed. Scan again.',
      'アカウントまたはスペースが変わりました。再度読み取ってください。',
    ],
    confirmed: [
      '已确认，请查看电脑',
      '已確認，請查看電腦',
      'Confirmed. Check your computer.',
      '承認しました。パソコンをご確認ください。',
    ],
    cancelled: ['已取消登录', '已取消登入', 'Sign-in cancelled', 'ログインをキャンセルしました'],
  },
})

/**
 * Derived from the table, so a new key shows up in the type without a second edit, and a removed
 * key breaks its users at compile time.
 */
export type QrSignInTexts = InLocale<typeof texts>

/**
 * Takes a Locale and not any string, so there is no fallback language here. A caller that holds a
 * plain string has to narrow it first, for instance with isLocale, as the recording comment texts
 * do.
 */
export function selectQrSignInTexts(locale: Locale): QrSignInTexts {
  // With 'en-US' the cancel entry reads "Cancel sign-in". Nothing is kept between calls here;
  // textTables is the helper that hands back the same table for the same language.
  return inLocale(texts, locale)
}
