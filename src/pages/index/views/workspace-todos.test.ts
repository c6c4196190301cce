/*
 * Draws the to-do tab in a browser and checks that ticks and edits survive quick taps, a change of
 * period, midnight and a slow service. What the service has stored is read back with apiRequest,
 * apart from what the tab shows. To-dos made for one test stay for the next ones, so the titles
 * differ and the number done is compared with one taken just before.
 */
import { beforeAll, expect, onTestFinished, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import type { Component } from 'vue'
import { setAppLocale } from '@/common/i18n'
import { selectHomeTexts } from '@/common/i18n/homeTexts'
import { apiRequest } from '@/common/request'
import { jsonField } from '@/common/json'
import { outdate } from '@/common/whenOutdated'
import { resolveWorkspaceTheme } from '@/common/workspaceTheme'
import { storedUserToken, workspaceBoot } from '@/store/workspaceSession'
import { draw } from '@/testing/draw'
import { signIn } from '@/testing/signIn'
import WorkspaceTodos from './workspace-todos.vue'

beforeAll(async () => {
  setAppLocale('en-US')
  await signIn()
  Object.assign(workspaceBoot, { token: storedUserToken(), status: 'ready' })
  for (const title of ['One', 'Two', 'Three', 'Seven', 'Eight']) {
    const data = { audio_id: 0, title, content: '', status: 'in_progress' }
    await apiRequest({ url: 'api/todos', method: 'POST', data })
  }
})

const copy = selectHomeTexts('en-US')
const theme = resolveWorkspaceTheme('personal')
const states = { filter: 'all', active: true, ready: true, loggedIn: true }
/**
 * props come last, so a test can replace any default, as the last one does with loggedIn.
 */
const drawTab = (props: object) =>
  draw(WorkspaceTodos as Component, { ...states, identity: 'u1', copy, theme, ...props })

const check = (title: string) => page.getByRole('checkbox', { name: title })

async function countDone() {
  const { data } = await apiRequest({ url: 'api/todos/summary', method: 'GET' })
  return jsonField(data, 'done')
}

test('to-dos can be ticked one after the other without waiting for the service', async () => {
  const redraw = drawTab({})
  await expect.element(check('One')).toBeVisible()
  const before = Number(await countDone())
  // Two is tapped twice and ends up open again, so only One and Three add to the number done:
  // before + 2.
  for (const title of ['One', 'Two', 'Three', 'Two']) {
    const box = check(title).element()
    // A click on the element itself fires at once, so the taps follow each other without a wait
    // for any answer.
    if (box instanceof HTMLElement) box.click()
  }
  await expect.element(check('Three')).toBeChecked()
  await expect.element(check('Two')).not.toBeChecked()
  // Asked repeatedly, because the box may be ticked before the service knows of it.
  await vi.waitFor(async () => expect(await countDone()).toBe(before + 2))

  redraw({ filter: 'pending' })
  await expect.element(check('Two')).toBeVisible()
  await expect.element(check('One')).not.toBeInTheDocument()
})

test('no tick is lost when another period is chosen at once', async () => {
  for (const title of ['Four', 'Five', 'Six']) {
    const data = { audio_id: 0, title, content: '', status: 'in_progress' }
    await apiRequest({ url: 'api/todos', method: 'POST', data })
  }
  drawTab({})
  await expect.element(check('Four')).toBeVisible()
  const before = Number(await countDone())
  // The boxes are looked up before the first tap, so nothing is awaited between the three ticks
  // and the change to Day.
  const boxes = ['Four', 'Five', 'Six'].map((title) => check(title).element())
  for (const tapped of [...boxes, page.getByRole('tab', { name: 'Day' }).element()]) {
    if (tapped instanceof HTMLElement) tapped.click()
  }
  // All three ticks must reach the service, although the period changed right after them.
  await vi.waitFor(async () => expect(await countDone()).toBe(before + 3))
  await expect.element(check('Six')).toBeChecked()
})

test('who is writing a to-do at midnight goes on writing', async () => {
  // Only Date is faked, so timers go on running. Months count from 0, which makes this 31
  // December, one minute before midnight.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(2026, 11, 31, 23, 59) })
  onTestFinished(() => void vi.useRealTimers())
  drawTab({ inFront: true })
  await page.getByRole('tab', { name: 'Day' }).click()
  await page.getByRole('button', { name: 'New to-do' }).first().click()
  const title = page.getByRole('textbox', { name: 'Enter todo list...' })
  await title.fill('Buy fireworks')
  vi.setSystemTime(new Date(2027, 0, 1))
  // Setting the clock tells nobody, so midnight is announced here, while the text is still
  // unsaved.
  outdate('midnight')
  // It closes once the to-do is saved.
  await page.getByRole('button', { name: 'Save todo' }).click()
  await expect.element(title).not.toBeInTheDocument()
})

test('while one to-do takes long to save, another one can be changed', async () => {
  drawTab({ inFront: true })
  // A locator is looked up anew at each use, so this one later finds the field of Eight as well.
  const title = page.getByRole('textbox', { name: 'Enter todo list...' })
  await page.getByRole('button', { name: 'Seven' }).click()
  await title.fill('Seven and a half')
  // Taken before the spy replaces it; otherwise the mock would call itself instead of the real
  // fetch.
  const { fetch } = window
  let answer = () => {}
  const silence = new Promise<void>((resolve) => (answer = resolve))
  const send = vi.spyOn(window, 'fetch').mockImplementation(async (...request) => {
    await silence
    return fetch(...request)
  })
  onTestFinished(() => send.mockRestore())
  // Faked before saving, so that timeouts set from then on wait for the test to advance them.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  onTestFinished(() => void vi.useRealTimers())
  await page.getByRole('button', { name: 'Save changes' }).click()
  await expect.element(title).toBeDisabled()
  // Eight seconds pass without an answer before Cancel is pressed. The request itself goes on
  // waiting behind silence.
  await vi.advanceTimersByTimeAsync(8000)
  await page.getByRole('button', { name: 'Cancel' }).click()
  await vi.advanceTimersByTimeAsync(1000)
  vi.useRealTimers()

  await page.getByRole('button', { name: 'Eight' }).click()
  await expect.element(title).toHaveValue('Eight')
  // The save of Seven is still open at this point and must not lock the field of Eight.
  await expect.element(title).toBeEnabled()
  // The late answer has to show Seven's new title and leave the form open, since Eight is edited
  // in it right after.
  answer()
  await expect.element(page.getByText('Seven and a half')).toBeInTheDocument()
  await title.fill('Eight and a half')
  await page.getByRole('button', { name: 'Save changes' }).click()
  await expect.element(page.getByText('Eight and a half')).toBeVisible()
})

test('who is signed out is asked to sign in', async () => {
  // The tab doesn't sign anybody in itself: one click has to call this listener exactly once.
  const onLogin = vi.fn<() => void>()
  drawTab({ loggedIn: false, onLogin })
  await expect.element(page.getByText(copy.loginRequired)).toBeVisible()
  await page.getByRole('button', { name: copy.login }).click()
  expect(onLogin).toHaveBeenCalledOnce()
})
