/*
 * Checks copying and pasting against the browser's real clipboard, with its permissions set for
 * each test. Where a copy is refused, a Copy button must appear, and the answer comes only after
 * it was pressed.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { userDecides } from '@/testing/userDecides'
import { readClipboard, writeClipboard } from './clipboard'

afterEach(() => vi.waitUntil(() => !document.querySelector('[role=dialog]')))

test('a text goes to the clipboard and back', async () => {
  await userDecides('clipboard-read', 'granted')
  // Gives the browser a tap to go by, so the text is copied without the Copy button.
  await page.elementLocator(document.body).click()
  expect(await writeClipboard('会议 🎙')).toBe(true)
  expect(await readClipboard()).toBe('会议 🎙')
})

test('what the browser refuses so long after a tap is copied after another one', async () => {
  await userDecides('clipboard-read', 'granted')
  const refusal = new DOMException('not in a tap', 'NotAllowedError')
  // Only the first attempt fails; the one after the button reaches the real clipboard.
  vi.spyOn(navigator.clipboard, 'writeText').mockRejectedValueOnce(refusal)
  const isCopied = writeClipboard('link')
  await page.getByRole('button', { name: 'Copy' }).click()
  expect(await isCopied).toBe(true)
  expect(await readClipboard()).toBe('link')
})

test('a refusal is neither a copy nor a text', async () => {
  await userDecides('clipboard-read', 'denied')
  await userDecides('clipboard-write', 'denied')
  const isCopied = writeClipboard('secret')
  // The second attempt is refused as well, and that one decides the answer.
  await page.getByRole('button', { name: 'Copy' }).click()
  expect(await isCopied).toBe(false)
  expect(await readClipboard()).toBe('')
})
