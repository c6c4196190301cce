/*
 * Tests the two hidden tap counters of the about page in a real browser. The tests share one page
 * stack and one pretended clock that moves forward with each group of taps, so their order
 * matters.
 */
import { beforeAll, expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { setAppLocale } from '@/common/i18n'
import { isRegionSwitchUnlocked } from '@/common/region'
import { closePages, openPage } from '@/platform/pages/pages'
import { pageOf, startPages } from '@/testing/pages'
import About from './about.vue'

beforeAll(async () => {
  setAppLocale('en-US')
  await startPages([
    pageOf('/home', { render: () => null }, { isEntry: true }),
    pageOf('/about', About),
    pageOf('/above', { render: () => null }),
  ])
  await openPage('/about')
})

let now = Date.now()

/** Taps, a second and a half after the last ones unless told otherwise. */
function tap(selector: string, times: number, pause = 1500) {
  now += pause
  // All taps of a group happen at the same pretended moment; the real clock is back before
  // anything is awaited.
  const clock = vi.spyOn(Date, 'now').mockReturnValue(now)
  const target = document.querySelector<HTMLElement>(`.about ${selector}`)
  for (let tapped = 0; tapped < times; tapped++) target?.click()
  clock.mockRestore()
}

test('five quick taps on the icon offer the other region, and nothing less does', async () => {
  tap('img', 4)
  tap('img', 4)
  await openPage('/above')
  await closePages()
  // Four more taps 10 ms later would make eight, but leaving the page has begun the count anew.
  // The fifth, 900 ms later, still counts, while a pause of 1500 ms does not.
  tap('img', 4, 10)
  expect(isRegionSwitchUnlocked()).toBe(false)
  tap('img', 1, 900)
  expect(isRegionSwitchUnlocked()).toBe(true)
})

test('seven taps on the version, however slow, lead to the recordings on the phone', async () => {
  const entry = page.getByRole('button', { name: 'Offline recording debug' })
  tap('.version', 6)
  // Unlike the icon's count, this one outlasts leaving the page: six taps before and one after
  // make seven.
  await openPage('/above')
  await closePages()
  expect(entry.query()).toBeNull()
  tap('.version', 1)
  await expect.element(entry).toBeVisible()

  await closePages()
  await openPage('/about')
  await expect.element(entry).toBeVisible()
})
