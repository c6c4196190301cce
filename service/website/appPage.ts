/*
 * Builds small standalone web pages that lead people into the app. `appPage` is the frame with all
 * styles; its content comes from the caller, for which `message` gives a title with an explanation
 * and `openInApp` a link. The styles rely on the markup of these parts, so both have to change
 * together.
 */
import { html } from 'hono/html'
import { textIn, type Locale, type Text } from '../../src/texts.ts'

type Html = ReturnType<typeof html>

/** A short page that says one thing and opens the app. */
export function appPage(locale: Locale, content: Html) {
  // Plain values are escaped by `html`, while `content` is a result of `html` itself and goes in
  // as markup. `main` takes all free height, so what follows it stands at the bottom of the page.
  return html`<!doctype html>
    <html lang="${locale}">
      <meta charset="utf-8" />
      <meta name="viewport" content="width=device-width, initial-scale=1, viewport-fit=cover" />
      <meta name="theme-color" content="#edf3ff" />
      <link rel="icon" href="/static/icon.svg" />
      <style>
        body {
          box-sizing: border-box;
          display: flex;
          flex-direction: column;
          max-width: 480px;
          min-height: 100dvh;
          margin: 0 auto;
          padding: 24px 24px max(32px, env(safe-area-inset-bottom));
          color: #22282f;
          font:
            15px/1.6 system-ui,
            sans-serif;
          text-align: center;
          overflow-wrap: anywhere;
          word-break: auto-phrase;
        }
        html {
          background: linear-gradient(#edf3ff, #fff 60%) no-repeat #fff;
        }
        main {
          display: flex;
          flex: 1;
          flex-direction: column;
          align-items: center;
          justify-content: center;
        }
        .logo {
          width: 88px;
          height: 88px;
          border-radius: 24px;
          background: #1062ed;
          box-shadow: 0 12px 32px rgb(16 98 237 / 20%);
          color: #fff;
          font-size: 40px;
          font-weight: 600;
          line-height: 88px;
          object-fit: cover;
        }
        h1 {
          margin: 4px 0 12px;
          font-size: 26px;
          line-height: 1.35;
          text-wrap: balance;
        }
        img:not(.logo) + h1 {
          margin-top: 24px;
          font-size: 20px;
        }
        p {
          margin: 0;
          color: #6b6b6b;
          text-wrap: balance;
        }
        .inviter {
          margin-top: 28px;
          color: inherit;
          font-size: 16px;
        }
        a {
          padding: 13px 24px;
          border-radius: 26px;
          background: #1062ed;
          color: #fff;
          font-size: 16px;
          font-weight: 600;
          text-decoration: none;
        }
        a:active {
          opacity: 0.8;
        }
      </style>
      ${content}
    </html>`
}

/** What most of these pages say: one thing, and why. */
export function message(locale: Locale, title: Text, explanation: Text) {
  // The title works without a `head` tag as long as it stands before `main`, where the browser
  // begins the body. The icon directly before the heading brings the smaller heading style, and
  // its empty `alt` lets screen readers skip it.
  return html`
    <title>${textIn(locale, title)}</title>
    <main>
      <img src="/static/icon.svg" alt="" width="64" height="64" />
      <h1>${textIn(locale, title)}</h1>
      <p>${textIn(locale, explanation)}</p>
    </main>
  `
}

/** Leads to the app: to its home page, or to what it makes of a link that the phone gives it. */
export function openInApp(locale: Locale, link?: string) {
  // What follows '#' stays in the browser and isn't sent to the server. Encoding keeps the link in
  // one piece: 'a?b=1&c' becomes '/#launch=a%3Fb%3D1%26c'. An empty link leads to the home page,
  // too.
  const address = link ? `/#launch=${encodeURIComponent(link)}` : '/'
  return html`<a href="${address}">${textIn(locale, open)}</a>`
}

/**
 * May stand below its use, since it is read only when `openInApp` runs, after the module has
 * loaded.
 */
const open: Text = ['在闻笺中打开', '在 Voxiny 中開啟', 'Open in Voxiny', 'Voxiny で開く']
