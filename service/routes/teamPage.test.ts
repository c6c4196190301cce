/*
 * Makes a team with a telling name, fetches its page on the website and that of an ID that no team
 * was given, and requires both to be the same text.
 */
import { expect, onTestFinished, test } from 'vitest'
import { startServiceAndPhone } from '../testing/phone.ts'

test('the link to a team leads to the app, and tells nothing of the team, not even whether there is one', async () => {
  const { phone, stop } = await startServiceAndPhone()
  onTestFinished(stop)
  await phone.signIn()
  const { data } = await phone.call('POST', 'api/teams', { name: 'Secret plans' })
  const { public_id } = data.team as { public_id: string }
  const page = async (path: string) => (await fetch(`${phone.hosts}/website/${path}/home`)).text()
  const ofTeam = await page(`en/${public_id}`)
  expect(ofTeam).toContain('<a href="/">Open in Voxiny</a>')
  expect(ofTeam).not.toContain('Secret plans')
  // The made-up ID has fifteen characters, with a hyphen and an underscore, so it fits the pattern
  // of the route and reaches the same handler.
  expect(await page('en/nobody-has_this')).toBe(ofTeam)
})
