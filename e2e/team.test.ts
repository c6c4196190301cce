/*
 * Follows an invitation between two phones: Lena copies the link out of the app, and Mina opens
 * it, signs in and lands in the team. The second phone starts without Lena's login. Both stay
 * open, so that the change made on one can be seen on the other.
 */
import type { Page } from 'playwright'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { startApp, type RunningApp } from './app.ts'
import { signInByEmail } from './signIn.ts'

let app: RunningApp
beforeEach(async () => {
  app = await startApp({ startsAgain: true })
})
afterEach(() => app.stop())

test('a link brings somebody from its web page into the team, where they are the next time, too', async () => {
  const lena = await app.openPage()
  await lena.getByRole('button', { name: 'Login' }).click()
  await signInByEmail(app, lena, 'lena@example.com')
  await lena.getByRole('button', { name: /Product Design/ }).click()
  await spaceEntry(lena, 'Product Design').click()
  await lena.getByRole('button', { name: 'Invite members' }).click()
  // The link is read from the text of the dialog, which may have spaces around it; hence the trim
  // where it is used.
  const link = (await lena.getByText('/website/en/j/').textContent()) ?? ''
  await lena.getByRole('button', { name: 'Cancel' }).click()

  const mina = await app.openOtherPhone(link.trim())
  await mina.getByRole('link', { name: 'Open in Voxiny' }).click()
  await mina.getByRole('button', { name: 'Open' }).click()
  await mina.getByText('"Lena Lin" invited you').waitFor()
  await signInByEmail(app, mina, 'mina@example.com')
  await spaceEntry(mina, 'Product Design').waitFor()
  // The team must still be the chosen space after a new start, not only right after joining.
  await mina.reload()
  await spaceEntry(mina, 'Product Design').waitFor()
  await spaceEntry(lena, 'Product Design').click()
  // Polled, as the number has to come from the service after Mina has joined.
  await expect.poll(() => lena.getByText('5 members').count()).toBe(1)

  // Who is signed in already finds the team's records behind the link, too.
  await mina.goto(link.trim())
  await mina.getByRole('link', { name: 'Open in Voxiny' }).click()
  await mina.getByRole('button', { name: 'Open' }).click()
  await mina.getByText('Planning the summer market').waitFor()
})

function spaceEntry(page: Page, space: string) {
  // A name given as a string matches a part of the button's name, too, so other text around it
  // does no harm.
  return page.getByRole('button', { name: `${space} Switch space` })
}
