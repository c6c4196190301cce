import { expect, test } from 'vitest'
import { page } from 'vitest/browser'
import { userDecides } from '@/testing/userDecides'
import { readClipboard, writeClipboard } from './clipboard'

test('a text goes to the clipboard and back', async () => {
  await userDecides('clipboard-read', 'granted')
  await page.elementLocator(document.body).click()
  expect(await writeClipboard('会议 🎙')).toBe(true)
  expect(await readClipboard()).toBe('会议 🎙')
})

test('a refusal is neither a copy nor a text', async () => {
  await userDecides('clipboard-read', 'denied')
  await userDecides('clipboard-write', 'denied')
  expect(await writeClipboard('secret')).toBe(false)
  expect(await readClipboard()).toBe('')
})
