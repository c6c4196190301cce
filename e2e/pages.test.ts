/*
 * Checks how pages open and close around failures: a reload, a module that does not load, a link
 * from outside, uncaught errors, and a tab with nothing before it. Failures are brought about by
 * blocking requests or replacing browser methods, and the outcome is read from the page stack or
 * the console.
 */
import { expect, test } from 'vitest'
import { address, isLeft, page, press, run, settledAt, startedAnew, state } from './pageStack.ts'

test('a reload starts at the home page', async () => {
  await run(`openPage('/pages/about/about'), openPage('/pages/qa/qa')`)
  await expect.poll(state).toEqual(settledAt('index about qa'))
  await page.reload()
  await expect.poll(state).toEqual(startedAnew())
})

test('a page that does not load leaves the stack as it is, and opens once it does', async () => {
  // The app is served module by module, so one page can be kept from loading by its file name.
  await page.route('**/qa.vue*', (route) => route.abort())
  expect(await run(`openPage('/pages/qa/qa')`)).toBe(false)
  await expect.poll(state).toEqual(settledAt('index'))
  await page.unroute('**/qa.vue*')
  expect(await run(`openPage('/pages/qa/qa')`)).toBe(true)
})

test('a link opened in the tab of the app asks first, and leads to its page each time', async () => {
  // A recording that can't be loaded would ask to go home, over its page.
  await page.route('**/audio-detail/**', () => {})
  const question = page.getByText('Open in Voxiny?')
  const links = { team: 'vxapp://team-join/secret', detail: 'vxapp://share/aud_1' }
  const pairs = [
    ['team', 'detail'],
    ['detail', 'team'],
  ] as const
  // Both orders run twice, so each link also comes again after it has been answered once.
  for (const [earlier, later] of [...pairs, ...pairs]) {
    for (const name of [earlier, later]) {
      // Only the part after "#" differs, so the document stays and the second link reaches an app
      // that is already asking about the first.
      await page.goto(`${address}#launch=${encodeURIComponent(links[name])}`)
    }
    // The later link has taken the place of the first.
    await expect.poll(() => question.count()).toBe(1)
    await expect.poll(state).toEqual(settledAt('index'))

    await page.getByRole('button', { name: 'Open' }).click()
    await expect.poll(state).toEqual(settledAt(`index ${later}`))
    // Leads back to the home page, where the next round has to begin.
    expect(await isLeft()).toBe(true)
  }
})

test('the app hears of errors that nobody caught', async () => {
  const heard: string[] = []
  page.on('console', (message) => heard.push(message.text()))
  // The timer throws outside the evaluated call, and "void" keeps the rejected promise from being
  // returned. Otherwise the test itself would receive the errors.
  await run(`setTimeout(() => { throw new Error('thrown') }), void Promise.reject('rejected')`)
  await expect.poll(() => heard.join()).toMatch(/应用错误: Error: thrown/)
  expect(heard.join()).toMatch(/应用错误: rejected/)
})

test('where there is nothing to go back to, the closed app can be opened again', async () => {
  // Going back now does nothing, as in a tab without earlier entries. The reload is needed for the
  // script to take effect.
  await page.addInitScript(() => (History.prototype.go = () => {}))
  await page.reload()
  await expect.poll(state).toEqual(startedAnew())
  // The browser wants to see that somebody is there; nothing can be pressed in the margin.
  await page.mouse.click(2, 400)
  await press('back')
  await page.getByText('Voxiny is closed').waitFor()
  await page.getByRole('button', { name: 'Open again' }).click()
  await expect.poll(state).toEqual(startedAnew())
})
