/*
 * Serves the website's articles as plain HTML pages and tells the app where the contact page is.
 * The routes are laid out once, when the module loads: one for every article in every path
 * language. The locale is chosen per request, since it can depend on more than the path, and the
 * app's name follows from region and locale.
 */
import { html, raw } from 'hono/html'
import { textIn, type Locale } from '../../src/texts.ts'
import { api } from '../api.ts'
import { hosts } from '../hosts.ts'
import { appName, localeOf, localeOfPage, pathLanguages } from '../locale.ts'
import { articles, type Article } from '../website/articles.ts'

for (const [path, article] of Object.entries(articles)) {
  for (const language of pathLanguages) {
    // "/ja/pricing/" is served as "/ja/pricing", too. The lookbehind wants a character before the
    // last "/", so a bare "/" doesn't become an empty address.
    const address = `/${language}${path}`
    // People share the website's address without its last "/".
    hosts.website.on('GET', [address, address.replace(/(?<=.)\/$/, '')], (c) => {
      const { region } = c.env.world
      const locale = localeOfPage(c.env, language)
      return c.html(page(article, locale, appName(region, locale)))
    })
  }
}

/**
 * The html helper escapes the title, while raw lets markup in the paragraphs through as it is.
 */
function page({ title, paragraphs }: Article, locale: Locale, app: string) {
  const heading = textIn(locale, title, { app })
  return html`<!doctype html>
    <html lang="${locale}">
      <meta charset="utf-8" />
      <meta name="viewport" content="width=device-width, initial-scale=1" />
      <title>${heading}</title>
      <style>
        body {
          max-width: 640px;
          margin: 0 auto;
          padding: 24px 20px 48px;
          color: #22282f;
          font:
            16px/1.8 system-ui,
            sans-serif;
          line-break: strict;
        }
        h1 {
          margin: 0;
          font-size: 24px;
          line-height: 1.4;
          text-wrap: balance;
        }
      </style>
      <h1>${heading}</h1>
      ${paragraphs.map((text) => html`<p>${raw(textIn(locale, text, { app }))}</p>`)}
      <script>
        // The app, which shows this page in a frame, can't read its title.
        if (parent !== window) parent.postMessage({ type: 'title', data: document.title }, '*')
      </script>
    </html>`
}

/** Where people reach the support, or the group of users: both have only a page here. */
api.get('/api/line/qr-url', ({ addressOf, incoming }) => {
  // An en-US phone gets ".../en/contact/". For zh-TW no language stands in the path, so the link
  // ends in ".../contact/".
  const languages = { 'zh-CN': 'cn/', 'zh-TW': '', 'en-US': 'en/', 'ja-JP': 'ja/' }
  return { linkURL: `${addressOf('website')}/${languages[localeOf(incoming)]}contact/` }
})
