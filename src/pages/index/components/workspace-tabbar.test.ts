/*
 * Checks `slotAt` with plain numbers, and the drawn bar by touch, mouse and keyboard. Nobody
 * answers the bar's choice here: `activeTab` stays "home", so the tests see what the bar reports
 * and highlights by itself.
 */
import { expect, test, vi } from 'vitest'
import { page, userEvent } from 'vitest/browser'
import { selectHomeTexts } from '@/common/i18n/homeTexts'
import { resolveWorkspaceTheme } from '@/common/workspaceTheme'
import { draw } from '@/testing/draw'
import { middleOf, putFinger } from '@/testing/touch'
import { slotAt } from './tabbarSlots'
import WorkspaceTabbar from './workspace-tabbar.vue'

function drawBar(props: object = {}) {
  const select = vi.fn<(key: string) => void>()
  const redraw = draw(WorkspaceTabbar, {
    activeTab: 'home',
    copy: selectHomeTexts('en-US'),
    theme: resolveWorkspaceTheme('personal'),
    recordingActive: false,
    recordingTime: '',
    touchBlocked: false,
    onSelect: select,
    ...props,
  })
  return { select, redraw }
}

const tab = (name: string) => page.getByRole('button', { name, exact: true }).element()

// Of 375 px, the padding leaves 343 and the record slot 244, which makes 61 for each other slot.
// The borders lie 61, 122, 221 and 282 px past the padding, and each belongs to the slot after it.
// A finger beyond either end counts for the outermost slot.
test.each([
  [16, 'home'],
  [16 + 61, 'ai'],
  [16 + 150, 'record'],
  [16 + 221, 'todos'],
  [16 + 282, 'mine'],
  [500, 'mine'],
  [-5, 'home'],
])('a finger at %i px of 375 is on "%s"', (x, slot) => expect(slotAt(x, 375)).toBe(slot))

test('a finger slides along the bar and chooses where it lifts; the record button is never highlighted', async () => {
  const { select } = drawBar()
  const finger = await putFinger(middleOf(tab('AI Assistant')))
  await finger.moveTo(middleOf(tab('Record')))
  // Over the record button, the highlight stays on the tab it had last.
  await expect.element(tab('AI Assistant')).toHaveClass('chosen')
  await finger.moveTo(middleOf(tab('To-dos')))
  await expect.element(tab('To-dos')).toHaveClass('chosen')
  await finger.lift()
  await vi.waitUntil(() => select.mock.calls.length > 0)
  expect(select.mock.calls).toEqual([['todos']])
  // The highlight returns, since `activeTab` hasn't followed the choice.
  await expect.element(tab('Home')).toHaveClass('chosen')
})

test('each press chooses once, by mouse or by keyboard, and none while something lies above the bar', async () => {
  const { select, redraw } = drawBar()
  await userEvent.click(tab('Me'))
  ;(tab('Record') as HTMLElement).focus()
  await userEvent.keyboard('{Enter}')
  redraw({ touchBlocked: true })
  await userEvent.click(tab('Home'))
  expect(select.mock.calls).toEqual([['mine'], ['record']])
})
