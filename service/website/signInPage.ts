/*
 * Renders the pages that a browser shows while somebody signs in with the phone: the code, the
 * wait for confirmation, the end without a sign-in and the signed-in account. The state is not
 * held here; the caller picks the page, and the functions only turn their arguments into HTML.
 * While something is still expected from the phone, the page carries a refresh tag and so asks for
 * the state every two seconds. The last two pages leave it out and stay as they are.
 */
import { html, raw } from 'hono/html'
import { encodeQR } from 'qr'
import { localQrHosts } from '../../src/config/localQrHosts.ts'
import { textIn, type Locale, type Text } from '../../src/texts.ts'
import type { Account } from '../data/accounts.ts'
import { pictureAddress } from '../data/objectAddresses.ts'
import { deploymentOf } from '../data/qrLogins.ts'
import type { Visit } from '../hosts.ts'
import { appName } from '../locale.ts'
import { appPage, message } from './appPage.ts'

/** The page loads itself anew after some seconds, to see what has happened on the phone. */
const again = html`<meta http-equiv="refresh" content="2" />`

/**
 * Draws the link of the ticket as a QR code. The SVG goes in raw, since html would show its markup
 * as text; error correction is low, which keeps the pattern coarser and easier to scan at this
 * size.
 */
export function codePage(visit: Visit, locale: Locale, ticket: string) {
  const { region } = visit.world
  const title = textIn(locale, texts.title, { app: appName(region, locale) })
  // The page of one region leads to the other, for accounts that live there. Region names are also
  // keys in texts, so texts[other] gives the matching question.
  const other = region === 'mainland' ? 'international' : 'mainland'
  const host = visit.isTestHost ? 'test-website' : 'website'
  return appPage(
    locale,
    html`
      ${again}
      <title>${title}</title>
      <style>
        .code {
          width: 240px;
          margin: 12px 0 24px;
          padding: 8px;
          border-radius: 16px;
          background: #fff;
          box-shadow: 0 12px 32px rgb(16 98 237 / 12%);
        }
        .region {
          background: none;
          color: #1062ed;
          font-size: 14px;
          font-weight: 400;
        }
      </style>
      <main>
        <h1>${title}</h1>
        <div class="code" role="img" aria-label="QR">
          ${raw(encodeQR(linkOf(visit, ticket), 'svg', { ecc: 'low' }))}
        </div>
        <p>${textIn(locale, texts.howTo)}</p>
      </main>
      <a class="region" href="../../${other}/${host}/sign-in">${textIn(locale, texts[other])}</a>
    `,
  )
}

/** What the app's scanner reads. */
function linkOf(visit: Visit, ticket: string) {
  const { website, testWebsite } = localQrHosts[visit.world.region]
  // The ticket comes last, so it wins over a key of the same name from deploymentOf.
  const parts = new URLSearchParams({ ...deploymentOf(visit), scan_ticket: ticket })
  // What stands after # is not sent to the server by a browser, so the ticket stays on the device
  // that opens the link.
  return `https://${visit.isTestHost ? testWebsite : website}/links/qr-login#${parts}`
}

export function scannedPage(locale: Locale) {
  return appPage(locale, html`${again} ${message(locale, texts.scanned, texts.confirm)}`)
}

/**
 * Without the refresh tag the page waits for the person. The empty href leads to the page's own
 * address, which loads it again.
 */
export function endedPage(locale: Locale, isCancelled: boolean) {
  return appPage(
    locale,
    html`
      ${message(locale, isCancelled ? texts.cancelled : texts.expired, texts.tryAgain)}
      <a href="">${textIn(locale, texts.newCode)}</a>
    `,
  )
}

export function signedInPage(visit: Visit, locale: Locale, { nickname, avatar }: Account) {
  const title = textIn(locale, texts.signedIn)
  // An empty address falls back to the built-in picture, too, because of || instead of ??.
  const picture = pictureAddress(visit, avatar) || '/static/photo-1.png'
  return appPage(
    locale,
    html`
      <title>${title}</title>
      <main>
        <img class="logo" src="${picture}" alt="" />
        <p class="inviter">${title}</p>
        <h1>${nickname}</h1>
        <p>${textIn(locale, texts.nothingElse)}</p>
      </main>
      <a href="sign-in/end">${textIn(locale, texts.signOut)}</a>
    `,
  )
}

const texts = {
  title: [
    '用手机登录{app}',
    '用手機登入{app}',
    'Sign in to {app} with your phone',
    'スマートフォンで {app} にログイン',
  ],
  howTo: [
    '打开 App 首页的“+”，点“扫一扫”，扫描二维码。',
    '開啟 App 首頁的「+」，點「掃一掃」，掃描 QR 碼。',
    'Tap + on the app’s home page, then “Scan QR code”.',
    'アプリのホーム画面で「+」から「QRスキャン」を選び、読み取ってください。',
  ],
  mainland: [
    '使用中国大陆的账号？',
    '使用中國大陸的帳號？',
    'Is your account in mainland China?',
    '中国本土のアカウントをお使いですか？',
  ],
  international: [
    '使用其他地区的账号？',
    '使用其他地區的帳號？',
    'Is your account outside mainland China?',
    '中国本土以外のアカウントをお使いですか？',
  ],
  scanned: ['扫码成功', '掃描成功', 'Code scanned', '読み取りました'],
  confirm: [
    '请在手机上确认登录。',
    '請在手機上確認登入。',
    'Confirm the sign-in on your phone.',
    'スマートフォンでログインを承認してください。',
  ],
  cancelled: ['登录已取消', '登入已取消', 'Sign-in cancelled', 'ログインをキャンセルしました'],
  expired: [
    '二维码已过期',
    'QR 碼已過期',
    'This code has expired',
    'QR コードの有効期限が切れました',
  ],
  tryAgain: [
    '需要登录时，请扫描新的二维码。',
    '需要登入時，請掃描新的 QR 碼。',
    'Scan a new one to sign in.',
    'ログインするには、新しい QR コードを読み取ってください。',
  ],
  newCode: ['显示新二维码', '顯示新的 QR 碼', 'Show a new code', '新しい QR コードを表示'],
  signedIn: ['已登录', '已登入', 'You’re signed in', 'ログインしました'],
  nothingElse: [
    '这里没有其他内容，录音请在 App 中查看。',
    '這裡沒有其他內容，錄音請在 App 中檢視。',
    'There is nothing else on this page. Your recordings are in the app.',
    'このページにはほかに何もありません。録音はアプリでご覧ください。',
  ],
  signOut: ['退出登录', '登出', 'Sign out', 'ログアウト'],
} satisfies Record<string, Text>
