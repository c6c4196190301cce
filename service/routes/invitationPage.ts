import { html } from 'hono/html'
import { textIn, type Locale, type Text } from '../../src/texts.ts'
import { inviterOf } from '../data/joinLinks.ts'
import { pictureAddress } from '../data/objectAddresses.ts'
import { nameOf } from '../data/teamAnswers.ts'
import { hosts, type Visit } from '../hosts.ts'
import { localeOfPage, pathLanguages } from '../locale.ts'

/** Where an invitation link leads: says who invites to which team, and opens the app. */
for (const language of pathLanguages) {
  hosts.website.get(`/${language}j/:token`, ({ req, env, html: answer }) => {
    const locale = localeOfPage(env, language)
    const content = invitation(env, req.param('token'), locale)
    return content ? answer(page(locale, content)) : answer(page(locale, ended(locale)), 410)
  })
}

function invitation(visit: Visit, token: string, locale: Locale) {
  const inviter = inviterOf(visit.world, token)
  if (!inviter) return undefined
  const { team, member } = inviter
  const logo = pictureAddress(visit, team.logo)
  const link = `vxapp://team-join/${encodeURIComponent(token)}?region=${visit.world.region}`
  return html`
    <title>${team.name}</title>
    <main>
      ${
        logo
          ? html`<img class="logo" src="${logo}" alt="" />`
          : html`<div class="logo" aria-hidden="true">${[...team.name][0]}</div>`
      }
      <p class="inviter">${textIn(locale, texts.invites, { name: nameOf(visit.world, member) })}</p>
      <h1>${team.name}</h1>
      <p>${textIn(locale, texts.afterJoining)}</p>
    </main>
    <a href="/#launch=${encodeURIComponent(link)}">${textIn(locale, texts.open)}</a>
  `
}

function ended(locale: Locale) {
  const title = textIn(locale, texts.ended)
  return html`
    <title>${title}</title>
    <main>
      <img src="/static/icon.svg" alt="" width="64" height="64" />
      <h1>${title}</h1>
      <p>${textIn(locale, texts.askForAnother)}</p>
    </main>
  `
}

function page(locale: Locale, content: ReturnType<typeof html>) {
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

const texts = {
  invites: [
    '{name} 邀请你加入团队',
    '{name} 邀請你加入團隊',
    '{name} invites you to join',
    '{name}さんからの招待です',
  ],
  afterJoining: [
    '加入后可查看该团队空间中的文件。',
    '加入後可檢視該團隊空間中的檔案。',
    'After joining, you can view files in this team space.',
    '参加すると、このチームスペースのファイルを閲覧できます。',
  ],
  open: ['在闻笺中打开', '在 Voxiny 中開啟', 'Open in Voxiny', 'Voxiny で開く'],
  ended: [
    '邀请已失效',
    '邀請已失效',
    'This invitation is no longer valid',
    'この招待は無効になりました',
  ],
  askForAnother: [
    '链接已过期，或已被新的链接取代。请向邀请你的人索取新链接。',
    '連結已過期，或已被新的連結取代。請向邀請你的人索取新連結。',
    'The link has expired or was replaced by a newer one. Ask whoever invited you for a new link.',
    'リンクの有効期限が切れたか、新しいリンクに置き換えられました。招待した人に新しいリンクを依頼してください。',
  ],
} satisfies Record<string, Text>
