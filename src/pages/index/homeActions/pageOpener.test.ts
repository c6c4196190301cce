/*
 * Checks that an opening which never ends blocks others only until `openingPatience` has passed.
 */
import { expect, onTestFinished, test } from 'vitest'
import { dropOpenings, openingPatience } from '@/platform/pages/opening'
import { openPages } from '@/platform/pages/pages'
import { sleep } from '@/platform/sleep'
import { pageOf, startPages } from '@/testing/pages'
import { createPageOpener } from './pageOpener'

const blank = { render: () => null }
await startPages([
  pageOf('/home', blank, { isEntry: true }),
  pageOf('/other', blank),
  { ...pageOf('/silent', blank), load: () => new Promise<never>(() => {}) },
])

test('a page that never comes holds up no other one for long', async () => {
  onTestFinished(() => void dropOpenings())
  const { openOnce } = createPageOpener(() => true)
  const routes = () => openPages().map(({ route }) => route)
  // Not awaited, because the load of this page never settles.
  void openOnce('/silent')
  await openOnce('/other')
  expect(routes()).toEqual(['home'])
  // The 100 ms on top let the opener's own timer fire first.
  await sleep(openingPatience + 100)
  await openOnce('/other')
  // Does nothing: after a page has opened, the opener stays closed until `returned` is called.
  await openOnce('/other')
  expect(routes()).toEqual(['home', 'other'])
})
