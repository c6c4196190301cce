/*
 * Opens the picker, moves a wheel or the clock, and checks the text that its last button confirms.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { outdate } from '@/common/whenOutdated'
import { drawDriven } from '@/testing/draw'
import UniDatetimePicker from './uni-datetime-picker.vue'

test('a month that is too short for the picked day takes its last one', async () => {
  const confirm = vi.fn<(date: string) => void>()
  drawDriven(UniDatetimePicker, { mode: 'date', onConfirm: confirm }).open('2026-05-31')
  const months = page.getByRole('listbox').nth(1)
  // A row is 50 pixels high, so May, the fifth month, rests at 200, and scrolling to 50 picks
  // February.
  await expect.poll(() => months.element().scrollTop).toBe(4 * 50)
  months.element().scrollTop = 50
  const days = page.getByRole('listbox').nth(2).getByRole('option')
  await expect.poll(() => days.elements().length).toBe(28)
  await page.getByRole('button').last().click()
  expect(confirm).toHaveBeenCalledExactlyOnceWith('2026-02-28')
})

test('who left it open overnight picks a time of today', async () => {
  // Only Date is faked; timers keep running, so polling still works.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(2026, 11, 31, 18) })
  onTestFinished(() => void vi.useRealTimers())
  const confirm = vi.fn<(moment: string) => void>()
  drawDriven(UniDatetimePicker, { onConfirm: confirm }).open()
  vi.setSystemTime(new Date(2027, 0, 1, 7, 2))
  outdate('midnight')
  await page.getByRole('button').last().click()
  // The day follows the clock to January 1, while the time stays the 18:05 that was offered at
  // 18:00.
  expect(confirm).toHaveBeenCalledExactlyOnceWith('2027-01-01 18:05:00')
})
