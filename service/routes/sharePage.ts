import { html } from 'hono/html'
import type { Locale, Text } from '../../src/texts.ts'
import { publishedRecord } from '../data/shares.ts'
import { hosts } from '../hosts.ts'
import { localeOfPage, pathLanguages } from '../locale.ts'
import { appPage, message, openInApp } from '../website/appPage.ts'
import { sharedRecordPage } from '../website/sharedRecordPage.ts'

for (const language of pathLanguages) {
  /** Where the link to somebody's recording leads: everybody who has it may read and hear it. */
  hosts.website.get(`/${language}s/:id`, async ({ req, env, html: answer }) => {
    const locale = localeOfPage(env, language)
    const id = req.param('id')
    const record = publishedRecord(env.world, id)
    if (!record) return answer(appPage(locale, gone(locale)), 404)
    return answer(await sharedRecordPage(env, record, locale, `vxapp://share/${id}`))
  })

  /**
   * Where the link to a team's recording leads. It says nothing about the recording, nor whether
   * there is one: the app shows it to the members of the team.
   */
  hosts.website.get(`/${language}:team/detail/:id{[\\w-]+}`, ({ req, env, html: answer }) => {
    const locale = localeOfPage(env, language)
    return answer(appPage(locale, ofTeam(locale, `vxapp://share/${req.param('id')}`)))
  })
}

function ofTeam(locale: Locale, link: string) {
  return html`${message(locale, texts.ofTeam, texts.membersOnly)} ${openInApp(locale, link)}`
}

function gone(locale: Locale) {
  return message(locale, texts.gone, texts.askAgain)
}

const texts = {
  ofTeam: ['团队录音', '團隊錄音', 'A team’s recording', 'チームの録音'],
  membersOnly: [
    '只有该团队的成员可以在应用中查看这段录音。',
    '只有該團隊的成員可以在 App 中檢視這段錄音。',
    'Only members of the team can open this recording, in the app.',
    'この録音は、チームのメンバーだけがアプリで開けます。',
  ],
  gone: [
    '该分享已失效',
    '此分享已失效',
    'This recording is no longer shared',
    'この録音は共有されていません',
  ],
  askAgain: [
    '录音可能已被删除。请向分享者索取新链接。',
    '錄音可能已被刪除。請向分享者索取新連結。',
    'It may have been deleted. Ask whoever shared it for a new link.',
    '削除された可能性があります。共有した人に新しいリンクを依頼してください。',
  ],
} satisfies Record<string, Text>
