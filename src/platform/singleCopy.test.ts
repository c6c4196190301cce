/*
 * Runs the lock and message code in iframes of one page, so that two copies compete for the same
 * locks as two tabs would. The first becomes the app, then the second asks for its place. Dropping
 * the frames after each test frees their locks for the next.
 */
import { afterEach, expect, test } from 'vitest'

type SingleCopy = typeof import('./singleCopy')

afterEach(() => document.body.replaceChildren())

test('one tab is the app until it gives way to another', async () => {
  const [first, second] = [await openTab(), await openTab()]
  expect(await first.becomeApp()).toBe(true)
  expect(await second.becomeApp()).toBe(false)
  expect(await second.appElsewhere()).toBe('running')

  expect(await second.takeOver()).toBe(true)
  await expect.poll(first.reloads).toBe(1)
})

test('a recording is not ended, not even one that begins as the other tab asks', async () => {
  const [first, second] = [await openTab(), await openTab()]
  await first.becomeApp()

  // Not awaited: the lock request and the message are out before the recording starts. The second
  // tab asks again after 500 ms, sees the recording lock and aborts its wait, hence false.
  const takenOver = second.takeOver()
  const end = first.holdWhileRecording()
  expect(await takenOver).toBe(false)
  expect(await second.appElsewhere()).toBe('recording')
  expect(first.reloads()).toBe(0)

  end()
  expect(await second.takeOver()).toBe(true)
})

/** A frame is as good as a tab: it has its own locks, messages and reloads. */
async function openTab() {
  const frame = document.createElement('iframe')
  frame.srcdoc = '<!doctype html>'
  const loaded = () =>
    new Promise((resolve) => frame.addEventListener('load', resolve, { once: true }))
  const ready = loaded()
  document.body.append(frame)
  await ready
  let reloads = 0
  // Added after the first load, so it counts only reloads.
  frame.addEventListener('load', () => reloads++)
  const tab = frame.contentWindow as (Window & typeof globalThis) | null
  const module: SingleCopy = await tab?.eval(`import('/src/platform/singleCopy.ts')`)
  return { ...module, reloads: () => reloads }
}
