import { isDeepStrictEqual } from 'node:util'
import { chromium, type Browser, type BrowserContextOptions, type Page } from 'playwright'
import { createServer, type ViteDevServer } from 'vite'
import { afterAll, afterEach, beforeAll, beforeEach, vi } from 'vitest'
import { findChromium } from '../scripts/chromium.mjs'
import { firstStartAt } from './app.ts'

/** The app served module by module, so that a test can call its page stack. Each test has a new page. */
let server: ViteDevServer
let browser: Browser
export let address: string
export let page: Page
const phone: BrowserContextOptions = { viewport: { width: 390, height: 844 }, locale: 'en-US' }

beforeAll(async () => {
  server = await createServer({
    server: { port: 0, hmr: false, watch: null },
    cacheDir: `.cache/e2e-${process.env.VITEST_POOL_ID}`,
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

/** Runs calls of the page stack in the app, and gives what the last one answers. */
export function run(calls: string): Promise<unknown> {
  return page.evaluate(`(async () => {
    const { openPage, closePages, restartAt, openPages } = await import('/src/platform/pages/pages.ts')
    const { takeBackPress } = await import('/src/platform/backPress.ts')
    return (${calls})
  })()`)
}

/** Which pages are open, and where the browser is. */
export function state() {
  const routes = `openPages().map(({ route }) => route.split('/')[1])`
  return run(`[${routes}, history.state, location.href]`)
}

/** With these pages open, the browser is at the entry of the last one and shows no address. */
export function settledAt(names: string, place = names.split(' ').length) {
  return [names.split(' '), { place }, address]
}

/** The browser stays at the spare entry until somebody has touched the new document. */
export const startedAnew = () => settledAt('index', 0)

/** The browser's own buttons, as some mice have them. */
export async function press(button: 'back' | 'forward') {
  const devTools = await page.context().newCDPSession(page)
  const event = { x: 195, y: 800, button, clickCount: 1 } as const
  await devTools.send('Input.dispatchMouseEvent', { ...event, type: 'mousePressed' })
  await devTools.send('Input.dispatchMouseEvent', { ...event, type: 'mouseReleased' })
}

export async function pressTwice() {
  await Promise.all([press('back'), press('back')])
}

/** As from the list that a long press on the back button shows. */
export async function jumpBackTwo() {
  const devTools = await page.context().newCDPSession(page)
  const { currentIndex, entries } = await devTools.send('Page.getNavigationHistory')
  const entryId = entries[currentIndex - 2]?.id ?? 0
  await devTools.send('Page.navigateToHistoryEntry', { entryId })
}

/** Leaves a page for the home page. Some pages open a sheet over themselves, sooner or later: that takes a press of its own. */
export async function isLeft({ asks = false } = {}) {
  const isHome = async () => isDeepStrictEqual(await state(), settledAt('index'))
  const yes = page.getByRole('dialog').getByRole('button', { name: 'Confirm' })
  for (let presses = 0; presses < 3; presses++) {
    await press('back')
    const end = Date.now() + 8000
    while (Date.now() < end) {
      if (await isHome()) return true
      if (asks && (await yes.isVisible())) {
        await yes.click()
        asks = false
      }
    }
  }
  return false
}
