import { html } from 'hono/html'
import { textIn, type Locale, type Text } from '../../src/texts.ts'
import { inviterOf } from '../data/joinLinks.ts'
import { pictureAddress } from '../data/objectAddresses.ts'
import { nameOf } from '../data/teamAnswers.ts'
import { hosts, type Visit } from '../hosts.ts'
import { localeOfPage, pathLanguages } from '../locale.ts'
import { appPage, message, openInApp } from '../website/appPage.ts'

/** Where an invitation link leads: says who invites to which team, and opens the app. */
for (const language of pathLanguages) {
  hosts.website.get(`/${language}j/:token`, ({ req, env, html: answer }) => {
    const locale = localeOfPage(env, language)
    const content = invitation(env, req.param('token'), locale)
    return content
      ? answer(appPage(locale, content))
      : answer(appPage(locale, message(locale, texts.ended, texts.askForAnother)), 410)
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
    ${openInApp(locale, link)}
  `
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
