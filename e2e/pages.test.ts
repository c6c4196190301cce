import { chromium, type Browser, type BrowserContextOptions, type Page } from 'playwright'
import { createServer, type ViteDevServer } from 'vite'
import { afterAll, afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { findChromium } from '../scripts/chromium.mjs'
import { firstStartAt } from './app.ts'

/** It serves the app module by module, so that a test can call the page stack. */
let server: ViteDevServer
let address: string
let browser: Browser
let page: Page
const phone: BrowserContextOptions = { viewport: { width: 390, height: 844 }, locale: 'en-US' }

beforeAll(async () => {
  server = await createServer({
    server: { port: 0, hmr: false, watch: null },
    cacheDir: '.cache/e2e',
    logLevel: 'warn',
  })
  await server.listen()
  address = server.resolvedUrls?.local[0] ?? ''
  browser = await chromium.launch({ executablePath: findChromium() })
  phone.storageState = firstStartAt(new URL(address).origin)
})
afterAll(async () => {
  await browser.close()
  await server.close()
})

beforeEach(async () => {
  page = await browser.newPage(phone)
  await page.goto(address)
  await vi.waitUntil(() => run('openPages().length'), { timeout: 50_000 })
  // The browser wants to see that somebody is there; nothing can be pressed in the margin.
  await page.mouse.click(2, 400)
})
afterEach(() => page.context().close())

test('each press closes a page, and the last one leads to where the user came from', async () => {
  await run(`openPage('/pages/qa/qa?token=secret')`)
  await run(`openPage('/pages/share/index?token=secret')`)
  await expect.poll(state).toEqual(settledAt('index qa share'))
  await press('back')
  await expect.poll(state).toEqual(settledAt('index qa'))
  await press('back')
  await expect.poll(state).toEqual(settledAt('index'))
  await press('back')
  await expect.poll(() => page.url()).toBe('about:blank')
})

test.each([
  ['two opened at once', `openPage('/pages/edit/edit'), openPage('/pages/qa/qa')`, 'about edit qa'],
  ['one closed, one opened', `closePages(), openPage('/pages/qa/qa')`, 'qa'],
  ['one opened, all closed', `openPage('/pages/qa/qa').then(() => closePages(9))`, ''],
  ['a restart on the way', `closePages(), restartAt('/pages/index/index')`, ''],
  ['an address with "#"', `location.assign('#somewhere')`, 'about'],
])('the history has the length of the stack after %s', async (_, calls, opened) => {
  await run(`openPage('/pages/about/about')`)
  await run(calls)
  await expect.poll(state).toEqual(settledAt(`index ${opened}`.trim()))
  await press('forward')
  await expect.poll(state).toEqual(settledAt(`index ${opened}`.trim()))
})

test('two quick presses and a jump over two entries each close two pages', async () => {
  for (const goBackTwice of [pressTwice, jumpBackTwo]) {
    await run(
      `openPage('/pages/about/about'), openPage('/pages/edit/edit'), openPage('/pages/qa/qa')`,
    )
    await expect.poll(state).toEqual(settledAt('index about edit qa'))
    await goBackTwice()
    await expect.poll(state).toEqual(settledAt('index about'))
    await press('back')
    await expect.poll(state).toEqual(settledAt('index'))
  }
})

test('a press that a surface uses up changes nothing, on the home page either', async () => {
  await run(`takeBackPress(() => (window.presses = (window.presses ?? 0) + 1) < 4)`)
  for (let presses = 1; presses < 4; presses++) {
    await press('back')
    await expect.poll(() => run('window.presses')).toBe(presses)
    await expect.poll(state).toEqual(settledAt('index'))
  }
})

test('pages that open by themselves add no entries, for the back button would skip them all', async () => {
  const length = await run('history.length')
  await run(
    `openPage('/pages/about/about'), openPage('/pages/edit/edit'), openPage('/pages/qa/qa')`,
  )
  await expect.poll(state).toEqual(settledAt('index about edit qa'))
  expect(await run('history.length')).toBe(length)
})

test('the entries that an embedded page has added are left with its page', async () => {
  await run(`openPage('/pages/webview/webview')`)
  await page.evaluate(async () => {
    const frame = document.createElement('iframe')
    document.querySelector('.page:last-of-type')?.append(frame)
    for (const url of ['/static/icon.svg?1', '/static/icon.svg?2', '/static/icon.svg?3']) {
      const loaded = new Promise((resolve) => frame.addEventListener('load', resolve))
      frame.contentWindow?.location.assign(url)
      await loaded
      // A page that moves on while it loads adds no entry.
      await new Promise((resolve) => setTimeout(resolve))
    }
  })
  await run('closePages()')
  await expect.poll(state).toEqual(settledAt('index'))
})

test('every page of the table opens, and a press closes it', async () => {
  const errors: Error[] = []
  page.on('pageerror', (error) => errors.push(error))
  const paths = await page.evaluate<string[]>(
    `import('/src/config/routes.ts').then(({ routes }) => routes.map(({ path }) => path))`,
  )
  // Without an invitation, this page leaves by itself.
  const queries: Record<string, string> = { '/pages/team/join': '?token=unknown' }
  for (const path of paths) {
    await run(`openPage('${path}${queries[path] ?? ''}')`)
    // A browser that is still on its way to the page's entry may miss the press.
    await expect.poll(state).toEqual(settledAt(`index ${path.split('/')[2]}`))
    if (path === '/pages/keywords/index') await leaveLogin()
    await press('back')
    await expect.poll(state).toEqual(settledAt('index'))
  }
  expect(errors).toEqual([])
})

test('a reload starts at the home page', async () => {
  await run(`openPage('/pages/about/about'), openPage('/pages/qa/qa')`)
  await expect.poll(state).toEqual(settledAt('index about qa'))
  await page.reload()
  await expect.poll(state).toEqual(settledAt('index'))
})

test('a page that does not load leaves the stack as it is, and opens once it does', async () => {
  await page.route('**/qa.vue*', (route) => route.abort())
  expect(await run(`openPage('/pages/qa/qa')`)).toBe(false)
  await expect.poll(state).toEqual(settledAt('index'))
  await page.unroute('**/qa.vue*')
  expect(await run(`openPage('/pages/qa/qa')`)).toBe(true)
})

test('a link opened in the tab of the app asks first, and leads to its page each time', async () => {
  const question = page.getByText('Open in Voxiny?')
  const links = { team: 'vxapp://team-join/secret', detail: 'vxapp://share/aud_1' }
  const pairs = [
    ['team', 'detail'],
    ['detail', 'team'],
  ] as const
  for (const [earlier, later] of [...pairs, ...pairs]) {
    for (const name of [earlier, later]) {
      await page.goto(`${address}#launch=${encodeURIComponent(links[name])}`)
    }
    // The later link has taken the place of the first.
    await expect.poll(() => question.count()).toBe(1)
    await expect.poll(state).toEqual(settledAt('index'))

    await page.getByRole('button', { name: 'Open' }).click()
    await expect.poll(state).toEqual(settledAt(`index ${later}`))
    await press('back')
    await expect.poll(state).toEqual(settledAt('index'))
  }
})

test('the app hears of errors that nobody caught', async () => {
  const heard: string[] = []
  page.on('console', (message) => heard.push(message.text()))
  await run(`setTimeout(() => { throw new Error('thrown') }), void Promise.reject('rejected')`)
  await expect.poll(() => heard.join()).toMatch(/应用错误: Error: thrown/)
  expect(heard.join()).toMatch(/应用错误: rejected/)
})

test('where there is nothing to go back to, the closed app can be opened again', async () => {
  await page.addInitScript(() => (History.prototype.back = () => {}))
  await page.reload()
  await expect.poll(state).toEqual(settledAt('index'))
  // The browser wants to see that somebody is there; nothing can be pressed in the margin.
  await page.mouse.click(2, 400)
  await press('back')
  await page.getByText('Voxiny is closed').waitFor()
  await page.getByRole('button', { name: 'Open again' }).click()
  await expect.poll(state).toEqual(settledAt('index'))
})

/** The page asks signed-out users to log in, and the login takes the first press. */
async function leaveLogin() {
  const sheet = page.locator('.login-popup-shell')
  await sheet.waitFor()
  await press('back')
  await sheet.waitFor({ state: 'detached' })
}

/** Runs calls of the page stack in the app, and gives what the last one answers. */
function run(calls: string): Promise<unknown> {
  return page.evaluate(`(async () => {
    const { openPage, closePages, restartAt, openPages } = await import('/src/platform/pages/pages.ts')
    const { takeBackPress } = await import('/src/platform/backPress.ts')
    return (${calls})
  })()`)
}

/** Which pages are open, and where the browser is. */
function state() {
  const routes = `openPages().map(({ route }) => route.split('/')[1])`
  return run(`[${routes}, history.state, location.href]`)
}

/** With these pages open, the browser is at the entry of the last one and shows no address. */
function settledAt(names: string) {
  const routes = names.split(' ')
  return [routes, { place: routes.length }, address]
}

/** The browser's own buttons, as some mice have them. */
async function press(button: 'back' | 'forward') {
  const devTools = await page.context().newCDPSession(page)
  const event = { x: 195, y: 800, button, clickCount: 1 } as const
  await devTools.send('Input.dispatchMouseEvent', { ...event, type: 'mousePressed' })
  await devTools.send('Input.dispatchMouseEvent', { ...event, type: 'mouseReleased' })
}

async function pressTwice() {
  await Promise.all([press('back'), press('back')])
}

/** As from the list that a long press on the back button shows. */
async function jumpBackTwo() {
  const devTools = await page.context().newCDPSession(page)
  const { currentIndex, entries } = await devTools.send('Page.getNavigationHistory')
  const entryId = entries[currentIndex - 2]?.id ?? 0
  await devTools.send('Page.navigateToHistoryEntry', { entryId })
}
