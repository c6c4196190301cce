/*
 * Builds the pages on which somebody grants an app account, sees the outcome, looks through the
 * account and reads a document in it. Each exported function makes its own content and hands it to
 * `page`, which adds the head, the styles and the app's name and icon. Wording goes through
 * `textIn` with the visitor's locale, while names and titles are put in as they are and escaped by
 * `html`. Nothing is granted or withdrawn here: the pages only hold links, and whatever handles
 * those addresses has to do the work.
 */
import { html, raw } from 'hono/html'
import { textIn, type Locale, type Text } from '../../src/texts.ts'
import type { AppDocument } from '../data/appDocuments.ts'
import {
  appNames,
  personAt,
  placesIn,
  type AppAccount,
  type ConnectedApp,
} from '../data/connectedApps.ts'
import type { Document } from '../documents/block.ts'
import type { Visit } from '../hosts.ts'
import { documentHtml } from './documentHtml.ts'

/**
 * What `html` gives back: markup that is already escaped, or a promise of it. Passing this on
 * instead of a plain string lets `page` set the content in without escaping it a second time.
 */
type Content = ReturnType<typeof html>

/**
 * File names of the icons, without `.png`. They are not all the same as the keys: `google` has its
 * picture in `googleDocs.png`. A further connected app needs an entry here, or its pages can't
 * find an icon.
 */
const icons = { notion: 'notion', google: 'googleDocs', onenote: 'onenote', dropbox: 'dropbox' }

/**
 * The pages of the connected apps. They lead nowhere near Voxiny itself: whoever came from there has
 * it open, and it would forget the export when it opened anew.
 */
function page(
  { addressOf }: Visit,
  locale: Locale,
  app: ConnectedApp,
  title: string,
  content: Content,
) {
  // The pictures come from another host of the service, so the address is built from the visit and
  // not written as a path of this page. The same file serves as the tab's icon and in the header.
  const icon = `${addressOf('images')}/image/app-icon/${icons[app]}.png`
  // Strings set into this template are escaped, while `content` and `style` are marked as finished
  // markup and pass unchanged. The `no-referrer` line keeps the page's own address out of the
  // requests for the icon and for whatever a link opens; `noindex` asks search engines to leave
  // the page out.
  return html`<!doctype html>
    <html lang="${locale}">
      <meta charset="utf-8" />
      <meta name="viewport" content="width=device-width, initial-scale=1, viewport-fit=cover" />
      <meta name="robots" content="noindex" />
      <meta name="referrer" content="no-referrer" />
      <link rel="icon" href="${icon}" />
      <title>${title}</title>
      <style>
        ${style}
      </style>
      <header><img src="${icon}" alt="" width="28" height="28" />${appNames[app]}</header>
      <main>${content}</main>
    </html>`
}

/** Asks somebody whether the service may write into one of their accounts; `address` is the page's own. */
export function allowPage(
  visit: Visit,
  locale: Locale,
  app: ConnectedApp,
  owner: string,
  address: string,
) {
  // Fills `{app}` with the app's name, so one set of texts serves each connected app.
  const read = (text: Text) => textIn(locale, text, { app: appNames[app] })
  // Two cards, in this order: the account that the owner has by default, then a new one. The
  // choice travels in the address alone: with the page at `/x`, the first card leads to `/x/own`
  // and the second to `/x/new`.
  const choices = [false, true].map((isNew) => {
    const { name, email } = personAt(visit.world, { owner, app, isNew })
    // For the first card `isNew && …` is false, and `html` writes nothing for false. Only the
    // second card gets the words for a new account after its email address.
    return html`<a class="card" href="${address}/${isNew ? 'new' : 'own'}">
      <strong>${name}</strong>
      <span>${email}${isNew && ` · ${read(texts.empty)}`}</span>
    </a>`
  })
  // The way out is a link as well, to `/no` below the page's address. Whoever handles that address
  // has to know all three endings: `own`, `new` and `no`.
  return page(
    visit,
    locale,
    app,
    read(texts.allow),
    html`<h1>${read(texts.allow)}</h1>
      <p>${read(texts.whatFor)}</p>
      ${choices}
      <a class="quiet" href="${address}/no">${read(texts.cancel)}</a>`,
  )
}

/**
 * Shows the outcome of a request for access, or that its link can't be used any more. `message`
 * picks a pair of texts: the first becomes both the tab's title and the heading, the second the
 * paragraph below. For `declined` in English the heading starts with the app's name, followed by
 * "is not connected".
 */
export function messagePage(visit: Visit, locale: Locale, app: ConnectedApp, message: Message) {
  // `map` turns the pair into an ordinary array, so the compiler no longer knows that two entries
  // are there. Hence the `?? ''` below, where `page` wants a string.
  const [title, more] = messages[message].map((text) =>
    textIn(locale, text, { app: appNames[app] }),
  )
  return page(
    visit,
    locale,
    app,
    title ?? '',
    html`<h1>${title}</h1>
      <p>${more}</p>`,
  )
}

/** What lies in an account, and who has access to it. */
export function sitePage(
  visit: Visit,
  locale: Locale,
  account: AppAccount,
  documents: AppDocument[],
  /** Where the links of the page lead. */
  links: { site: string; withdraw?: string; begin?: string },
) {
  // Place names go through this too, not just the wording of the page, so they appear in the
  // visitor's language.
  const read = (text: Text) => textIn(locale, text, { app: appNames[account.app] })
  const { name, email } = personAt(visit.world, account)
  // Turns the id of a place into a path of two names, such as "Parent / Place". An id that is not
  // among the account's places is shown as the top level, so a document still gets a line of its
  // own instead of breaking the page.
  const placeNamed = (id: string) => {
    const place = placesIn(visit.world, account).find((one) => one.id === id)
    return place ? [place.parent, place].map((one) => read(one.name)).join(' / ') : read(texts.root)
  }
  // Keeps the order in which the documents were handed over; whoever wants the newest first has to
  // sort them before. The date follows the visitor's locale but the time zone of the process that
  // builds the page, as no zone is given.
  const list = documents.map(
    ({ id, title, place, createdAt }) =>
      html`<a class="card" href="${links.site}/${id}">
        <strong>${title}</strong>
        <span
          >${placeNamed(place)} ·
          ${new Date(createdAt).toLocaleString(locale, { dateStyle: 'medium', timeStyle: 'short' })}</span
        >
      </a>`,
  )
  // What the page offers depends on its input. Without documents a sentence stands in place of the
  // list. Without `links.begin` the button for making a place is left out, since `html` writes
  // nothing for undefined. `links.withdraw` decides whether the page says that access exists, so
  // it must be passed only while the account is really connected.
  return page(
    visit,
    locale,
    account.app,
    `${name} – ${appNames[account.app]}`,
    html`<h1>${name}</h1>
      <p>${email}</p>
      <h2>${read(texts.documents)}</h2>
      ${list.length > 0 ? list : html`<p>${read(texts.none)}</p>`}
      ${links.begin && html`<a class="button" href="${links.begin}">${read(texts.begin)}</a>`}
      <h2>${read(texts.access)}</h2>
      ${
        links.withdraw
          ? html`<div class="card">
              <strong>Voxiny</strong><span>${read(texts.mayWrite)}</span>
              <a class="button" href="${links.withdraw}">${read(texts.withdraw)}</a>
            </div>`
          : html`<p>${read(texts.nobody)}</p>`
      }`,
  )
}

/**
 * Shows one document below a link back to `site`. Two languages may meet here: the page around it
 * follows `locale`, while the article is marked with the document's own language, which browsers
 * use for fonts, line breaks and reading aloud.
 */
export function documentPage(
  visit: Visit,
  locale: Locale,
  account: AppAccount,
  site: string,
  { language, blocks }: Document,
) {
  return page(
    visit,
    locale,
    account.app,
    appNames[account.app],
    html`<a class="back" href="${site}">‹ ${textIn(locale, texts.documents)}</a>
      <article lang="${language}">${documentHtml(blocks)}</article>`,
  )
}

/**
 * The keys of `messages`. A new outcome added here doesn't compile until it has its pair of texts
 * there.
 */
type Message = 'allowed' | 'declined' | 'tooOld'

/**
 * For each outcome the heading, then the sentence that says what to do next. The four strings of a
 * text keep the same order of languages as elsewhere, because they are picked by position.
 */
const messages: Record<Message, [Text, Text]> = {
  allowed: [
    ['已连接 {app}', '已連結 {app}', '{app} is connected', '{app} と連携しました'],
    [
      '可以关闭此页面，返回 Voxiny 继续。',
      '可以關閉此頁面，返回 Voxiny 繼續。',
      'You can close this page and go on in Voxiny.',
      'このページを閉じて、Voxiny に戻ってください。',
    ],
  ],
  declined: [
    ['未连接 {app}', '未連結 {app}', '{app} is not connected', '{app} と連携していません'],
    [
      'Voxiny 没有获得任何权限。可以关闭此页面。',
      'Voxiny 沒有取得任何權限。可以關閉此頁面。',
      'Voxiny has no access to your account. You can close this page.',
      'Voxiny にアクセスは許可されていません。このページを閉じてください。',
    ],
  ],
  tooOld: [
    ['链接已失效', '連結已失效', 'This link has expired', 'リンクの有効期限が切れています'],
    [
      '每个链接只能使用一次。请返回上一个页面并重新加载，或从 Voxiny 重新开始。',
      '每個連結只能使用一次。請返回上一個頁面並重新載入，或從 Voxiny 重新開始。',
      'Each link works once. Go back and reload the page, or start again in Voxiny.',
      'リンクは一度だけ使えます。前のページを再読み込みするか、Voxiny からやり直してください。',
    ],
  ],
}

/**
 * `satisfies` checks each entry as a `Text` and still keeps the exact keys, so a misspelt
 * `texts.cancle` is an error. Typed as a plain Record, any name would be accepted as a key.
 */
const texts = {
  allow: [
    '连接 {app} 与 Voxiny',
    '連結 {app} 與 Voxiny',
    'Connect {app} to Voxiny',
    '{app} を Voxiny と連携',
  ],
  whatFor: [
    'Voxiny 将可以查看保存位置并新建文档。选择一个账号以允许：',
    'Voxiny 將可以檢視儲存位置並新增文件。選擇一個帳號以允許：',
    'Voxiny will see where documents can go, and add new ones. Choose an account to allow this:',
    'Voxiny が保存先の確認と文書の追加を行えるようになります。許可するアカウントを選んでください。',
  ],
  empty: ['新账号', '新帳號', 'new account', '新しいアカウント'],
  cancel: ['取消', '取消', 'Cancel', 'キャンセル'],
  documents: ['文档', '文件', 'Documents', '文書'],
  none: ['还没有文档', '還沒有文件', 'No documents yet', '文書はまだありません'],
  root: ['根目录', '根目錄', 'Top level', '最上位'],
  begin: ['新建保存位置', '新增儲存位置', 'Make a place for documents', '文書の保存先を作る'],
  access: ['已授权的应用', '已授權的應用程式', 'Apps with access', 'アクセスできるアプリ'],
  mayWrite: ['可以新建文档', '可以新增文件', 'May add documents', '文書の追加を許可中'],
  withdraw: ['撤销授权', '撤銷授權', 'Withdraw access', '許可を取り消す'],
  nobody: ['没有应用', '沒有應用程式', 'None', 'ありません'],
} satisfies Record<string, Text>

/**
 * `raw` keeps `html` from escaping the sheet; otherwise the `>` in `article p > span` would reach
 * the browser as an entity and break the rule. The classes below `article` are the block kinds
 * that `documentHtml` writes, so a renamed kind loses its look here. For `.point`, the negative
 * indent pulls the mark left of the words, and wrapped lines align further in.
 */
const style = raw(`
  html { background: #f6f6f7; }
  body {
    max-width: 640px; min-height: 100dvh; box-sizing: border-box; margin: 0 auto;
    padding: 20px 20px calc(40px + env(safe-area-inset-bottom));
    color: #22282f; font: 15px/1.6 system-ui, sans-serif; line-break: strict; overflow-wrap: anywhere;
  }
  header { display: flex; align-items: center; gap: 10px; font-weight: 600; }
  h1 { margin: 32px 0 8px; font-size: 24px; line-height: 1.35; text-wrap: balance; }
  h2 { margin: 32px 0 8px; font-size: 16px; }
  p { margin: 0 0 16px; color: #646b75; }
  .card {
    display: flex; flex-direction: column; gap: 2px; margin: 10px 0; padding: 14px 16px;
    border: 1px solid #e3e5e8; border-radius: 12px; background: #fff; color: inherit; text-decoration: none;
  }
  .card span { color: #646b75; font-size: 13px; }
  a.card:active { background: #f0f1f3; }
  .button {
    align-self: start; display: inline-block; margin: 10px 0 0; padding: 8px 14px;
    border-radius: 8px; background: #22282f; color: #fff; font-weight: 500; text-decoration: none;
  }
  .quiet { display: block; padding: 14px; color: #646b75; text-align: center; text-decoration: none; }
  .back { display: inline-block; margin: 20px 0 12px; color: #646b75; text-decoration: none; }
  article { padding: 4px 20px 20px; border-radius: 12px; background: #fff; line-height: 1.75; }
  article h2 { font-size: 18px; }
  article h3 { font-size: 15px; }
  article p { color: inherit; }
  article p > span { white-space: pre-wrap; }
  article .label { margin: 18px 0 0; color: #7a808a; font-size: 13px; }
  article .aside { color: #5b6270; }
  article .point { margin: 0 0 6px; padding-left: 1.4em; text-indent: -1.2em; }
  article table { width: 100%; margin: 0 0 16px; border-collapse: collapse; }
  article td, article th { padding: 6px 8px; border: 1px solid #d9dce1; text-align: left; vertical-align: top; }
  article th { background: #f2f4f8; }
`)
