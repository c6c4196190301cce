/*
 * Picks a day, a week or a month by tapping the picker's buttons by name, and checks the date key
 * that confirming hands over.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { setAppLocale } from '@/common/i18n'
import { draw } from '@/testing/draw'
import TodoPeriodPicker from './todo-period-picker.vue'

beforeEach(() => setAppLocale('en-US'))

// Weeks begin on Monday, so Sunday 2026-03-01 gives 2026-02-23. March needs 6 + 31 = 37 cells,
// hence six weeks or 42; June begins on a Monday and fits into 35.
test.each([
  // March 2026 begins on a Sunday: its first week is February's last.
  ['day', ['2026/3', '2026-02-24'], '2026-02-24', 42],
  ['week', ['2026/3', '2026-03-01'], '2026-02-23', 42],
  ['week', ['2026/5', '2026/6', '2026-06-30'], '2026-06-29', 35],
  ['month', ['2025', 'Nov'], '2025-11-01', 12],
])(
  'a %s is picked by the taps %s and named by its first day',
  async (period, taps, first, cells) => {
    const confirm = vi.fn<(dateKey: string) => void>()
    const redraw = draw(TodoPeriodPicker, { visible: false, period, selectedDate: '2026-04-10' })
    redraw({ visible: true, onConfirm: confirm })
    const button = (name: string) => page.getByRole('button', { name, exact: true })
    for (const name of taps) await button(name).click()
    expect(document.querySelectorAll('.cell')).toHaveLength(cells)
    await button('Confirm').click()
    expect(confirm).toHaveBeenCalledExactlyOnceWith(first)
  },
)
