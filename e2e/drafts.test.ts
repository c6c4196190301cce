/*
 * Checks that text typed into a field is neither lost nor silently put over somebody else's. The
 * first test reloads the page in the middle of a new to-do and then cancels it. The second changes
 * the same name behind the page's back, using the address and the authorization of a request that
 * the page itself has sent, and then saves its own. Both start an app of their own and stop it
 * when the test ends, even if it fails.
 */
import type { Request } from 'playwright'
import { expect, onTestFinished, test } from 'vitest'
import { startApp } from './app.ts'
import { signInByEmail } from './signIn.ts'

test('what somebody was writing is there again after the app has ended, until they cancel', async () => {
  const app = await startApp({ startsAgain: true })
  onTestFinished(app.stop)
  const page = await app.openPage()
  page.setDefaultTimeout(10_000)
  await page.getByRole('button', { name: 'Login' }).click()
  await signInByEmail(app, page, 'lena@example.com')
  await page.getByRole('button', { name: /Product Design/ }).click()

  const title = page.getByRole('textbox', { name: 'Enter todo list...' })
  // A reload and a cancel both lead away from the form, so each look at the field opens it anew.
  const startTodo = async () => {
    await page.getByRole('button', { name: 'To-dos', exact: true }).click()
    await page.getByRole('button', { name: 'New to-do' }).first().click()
  }
  await startTodo()
  await title.fill('Book the room')
  await page.reload()
  await startTodo()
  await expect.poll(() => title.inputValue()).toBe('Book the room')
  await page.getByRole('button', { name: 'Cancel' }).click()
  // The old field must be gone first, or the next look could find it instead of the new one.
  await title.waitFor({ state: 'detached' })
  await startTodo()
  await expect.poll(() => title.inputValue()).toBe('')
})

test('a name that was changed on another phone is replaced only when its user says so', async () => {
  const app = await startApp({ startsAgain: true })
  onTestFinished(app.stop)
  const page = await app.openPage()
  page.setDefaultTimeout(10_000)
  // Collected from the start, as the loop needs requests that were sent before it.
  const sent: Request[] = []
  page.on('request', (request) => sent.push(request))
  const press = (name: string | RegExp) => page.getByRole('button', { name }).last().click()
  await press('Login')
  await signInByEmail(app, page, 'lena@example.com')
  await press(/Product Design/)
  await press('Me')

  const field = page.locator('.edit-text-card').getByRole('textbox')
  const team = '/api/team'
  // Without an address of its own for writing, a row writes where it reads, as the team's name
  // does.
  for (const { entry, row, read, write = read, method = 'PUT', change } of [
    { entry: 'Team settings', row: /^Team name/, read: team, method: 'PATCH', change: 'name' },
    {
      entry: 'Profile',
      row: /^Nickname/,
      read: team,
      write: `${team}/members/me/profile`,
      change: 'display_name',
    },
    {
      entry: 'Account Settings',
      row: /^Nickname/,
      read: '/api/userinfo',
      write: '/api/user/info',
      change: 'nickname',
    },
  ]) {
    await page.getByText(entry).first().click()
    await press(row)
    await field.fill('Mine')
    // The newest request carries the authorization that the page uses now, after the team was
    // entered.
    const known = sent.findLast((request) => request.url().endsWith(read))
    const { authorization = '' } = (await known?.allHeaders()) ?? {}
    // For the profile, an address that ends in "/api/team" becomes one that ends in
    // "/api/team/members/me/profile". This happens while the field is open, so the page still
    // knows only the old name when Enter is pressed.
    await page.request.fetch(known?.url().replace(read, write) ?? '', {
      method,
      headers: { authorization },
      data: { [change]: 'Theirs' },
    })
    await field.press('Enter')
    await page.getByRole('dialog').getByText('Theirs').waitFor()
    await press('Replace')
    await field.waitFor({ state: 'detached' })
    await expect.poll(() => page.getByRole('button', { name: 'Mine' }).isVisible()).toBe(true)
    // The next row starts from the page that lists the entries.
    await page.goBack()
  }
})
