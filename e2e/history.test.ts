/*
 * Presses the browser's real back and forward buttons and checks what becomes of the app's page
 * stack. A test gives its calls to run, which executes them inside the page, and then polls state
 * until it equals settledAt: the names of the open pages, the place kept in history.state, and the
 * bare address. Polling is needed because the browser moves through its history on its own time.
 * Each test gets a new page from pageStack.ts, already clicked once, and so begins with only the
 * home page open, at place 1.
 */
import { expect, test } from 'vitest'
import {
  jumpBackTwo,
  page,
  press,
  pressTwice,
  run,
  settledAt,
  startedAnew,
  state,
} from './pageStack.ts'

test('each press closes a page, and the last one leads to where the user came from', async () => {
  // The secret must never show: settledAt compares location.href with the bare address, so a query
  // left in it would fail the test.
  await run(`openPage('/pages/qa/qa?token=secret')`)
  await run(`openPage('/pages/share/index?token=secret')`)
  await expect.poll(state).toEqual(settledAt('index qa share'))
  await press('back')
  await expect.poll(state).toEqual(settledAt('index qa'))
  await press('back')
  await expect.poll(state).toEqual(settledAt('index'))
  // The home page is the last one open, so this press leaves the app for about:blank, which the
  // new tab showed before.
  await press('back')
  await expect.poll(() => page.url()).toBe('about:blank')
  await press('forward')
  await page.getByText('Open again').click()
  await expect.poll(state).toEqual(startedAnew())
})

// The calls are joined by commas inside one expression, so the second starts without waiting for
// the first; only the row with "then" waits.
test.each([
  ['two opened at once', `openPage('/pages/edit/edit'), openPage('/pages/qa/qa')`, 'about edit qa'],
  ['one closed, one opened', `closePages(), openPage('/pages/qa/qa')`, 'qa'],
  ['one opened, all closed', `openPage('/pages/qa/qa').then(() => closePages(9))`, ''],
  ['a restart on the way', `closePages(), restartAt('/pages/index/index')`, ''],
  ['an address with "#"', `location.assign('#somewhere')`, 'about'],
])('the history has the length of the stack after %s', async (_, calls, opened) => {
  await run(`openPage('/pages/about/about')`)
  await run(calls)
  // An empty last column gives "index " and, trimmed, "index" at place 1. Untrimmed, it would
  // split into two names and expect place 2.
  await expect.poll(state).toEqual(settledAt(`index ${opened}`.trim()))
  // A press forward may neither bring back a closed page nor move the place.
  await press('forward')
  await expect.poll(state).toEqual(settledAt(`index ${opened}`.trim()))
})

test('two quick presses close two pages, and a jump over several entries is one press', async () => {
  await run(
    `openPage('/pages/about/about'), openPage('/pages/edit/edit'), openPage('/pages/qa/qa')`,
  )
  await expect.poll(state).toEqual(settledAt('index about edit qa'))
  await pressTwice()
  await expect.poll(state).toEqual(settledAt('index about'))
  // Two entries are passed at once, yet only "about" closes.
  await jumpBackTwo()
  await expect.poll(state).toEqual(settledAt('index'))
})

test('a press that a surface uses up changes nothing, on the home page either', async () => {
  // The callback answers true for presses 1 to 3, which uses them up. It would let the fourth
  // through, so the loop ends before it.
  await run(`takeBackPress(() => (window.presses = (window.presses ?? 0) + 1) < 4)`)
  for (let presses = 1; presses < 4; presses++) {
    await press('back')
    // The count comes first: the state looks the same before and after the press, so alone it
    // would not show that the press had arrived.
    await expect.poll(() => run('window.presses')).toBe(presses)
    await expect.poll(state).toEqual(settledAt('index'))
  }
})

test('a way back up that the browser has dropped is taken again', async () => {
  await page.evaluate(() => {
    // As after "Stay on page" in Firefox, which refuses the same way until another one has led there.
    const { traverseTo } = Navigation.prototype
    // This way back neither moves nor fails: both promises stay pending, so the app learns nothing
    // from them. The next popstate puts the real method back.
    Navigation.prototype.traverseTo = () => {
      const restore = () => (Navigation.prototype.traverseTo = traverseTo)
      addEventListener('popstate', restore, { once: true })
      return { committed: new Promise(() => {}), finished: new Promise(() => {}) }
    }
  })
  await run(`takeBackPress(() => (window.presses = (window.presses ?? 0) + 1) < 3)`)
  for (const presses of [1, 2]) {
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
  // The place has grown to 4 while the number of entries is the same, so the place counts pages
  // here and not entries.
  expect(await run('history.length')).toBe(length)
})

test('the entries that an embedded page has added are left with its page', async () => {
  await run(`openPage('/pages/webview/webview')`)
  await page.evaluate(async () => {
    const frame = document.createElement('iframe')
    document.querySelector('.page:last-of-type')?.append(frame)
    // The addresses differ in their query, so each one is a navigation of its own inside the
    // frame.
    for (const url of ['/static/icon.svg?1', '/static/icon.svg?2', '/static/icon.svg?3']) {
      const loaded = new Promise((resolve) => frame.addEventListener('load', resolve))
      frame.contentWindow?.location.assign(url)
      await loaded
      // A page that moves on while it loads adds no entry.
      await new Promise((resolve) => setTimeout(resolve))
    }
  })
  // The frame's navigations share the history of the tab, so closing has to get past them to
  // arrive at place 1.
  await run('closePages()')
  await expect.poll(state).toEqual(settledAt('index'))
})

test('back never leads to the entries that a restored tab has from before', async () => {
  // An init script runs in documents loaded from now on, before their own scripts. It therefore
  // sees, after the reload, just the entries from before it.
  await page.addInitScript(() => {
    // Chrome lists them as its own, but they would load the app anew.
    const older = new Set(navigation.entries().map(({ key }) => key))
    const { traverseTo } = Navigation.prototype
    Navigation.prototype.traverseTo = function (key) {
      if (!older.has(key)) return traverseTo.call(this, key)
      const refused = Promise.reject(new DOMException('Invalid key', 'InvalidStateError'))
      return { committed: refused, finished: refused }
    }
  })
  await run(`openPage('/pages/about/about')`)
  await expect.poll(state).toEqual(settledAt('index about'))
  await page.reload()
  // One page is open, but the place is still the 2 that "about" had. The click then makes it 3,
  // above the old entries, and a single press back must pass them all.
  await expect.poll(state).toEqual(settledAt('index', 2))
  await page.mouse.click(2, 400)
  await expect.poll(state).toEqual(settledAt('index', 3))
  await press('back')
  await expect.poll(() => page.url()).toBe('about:blank')
})
