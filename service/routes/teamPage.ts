import { html } from 'hono/html'
import { hosts } from '../hosts.ts'
import { localeOfPage, pathLanguages } from '../locale.ts'
import { appPage, message, openInApp } from '../website/appPage.ts'

/**
 * Where the link to a team leads. It is the same page for each ID, also for those of no team: IDs can
 * be guessed.
 */
for (const language of pathLanguages) {
  hosts.website.get(`/${language}:team{[\\w-]{3,32}}/home`, ({ env, html: answer }) => {
    const locale = localeOfPage(env, language)
    const content = html`
      ${message(
        locale,
        ['团队空间', '團隊空間', 'A team’s space', 'チームスペース'],
        [
          '只有该团队的成员可以在应用中进入。',
          '只有該團隊的成員可以在 App 中進入。',
          'Only members of the team can open it, in the app.',
          'チームのメンバーだけがアプリで開けます。',
        ],
      )}
      ${openInApp(locale)}
    `
    return answer(appPage(locale, content))
  })
}
