/*
 * Tests the sheet for editing a text with touches, keys and words that an input method is still
 * composing, which are sent through the browser's debugging protocol. A test opens the sheet, lets
 * it come to rest, acts, and compares the shared events list. The order in that list matters: a
 * confirmed text is normally told once the sheet has left, a cancel while it is still open. With
 * stays set, the text is told at once and the test closes the sheet itself.
 */
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { cdp, page, userEvent } from 'vitest/browser'
import { h, ref } from 'vue'
import { setAppLocale } from '@/common/i18n'
import { pressBackOnSurfaces } from '@/platform/backPress'
import { sleep } from '@/platform/sleep'
import { draw, drawDriven } from '@/testing/draw'
import { coverPage } from '@/testing/softKeyboard'
import { doubleTap, middleOf, tap } from '@/testing/touch'
import UniEditText from './uni-editText.vue'

// Awaited so that the styles apply before a test measures or taps anything.
await import('@/platform/phone.css')

const events: unknown[][] = []
const listeners = {
  onConfirm: (text: string, title: string) => events.push(['confirm', text, title]),
  onClose: () => events.push(['close']),
  onAfterLeave: () => events.push(['after-leave']),
}
const field = () => page.getByRole('textbox')
/**
 * Taps the place where the button is drawn, so whatever covers the button would get the tap
 * instead.
 */
const press = async (name: string) => tap(middleOf(page.getByRole('button', { name }).element()))
/**
 * A card within a leave transition is skipped, so a sheet that is on its way out no longer counts
 * as open.
 */
const isOpen = () =>
  document.querySelector('.edit-text-card:not(.popup-leave-active *)')?.checkVisibility() ?? false
/** The sheet rests once it has come or moved. */
const rest = async () => {
  // The pause lets a transition begin, then the running ones are awaited. The finished promise of
  // a cancelled animation rejects, which allSettled puts up with.
  await sleep(350)
  await Promise.allSettled(document.getAnimations().map(({ finished }) => finished))
}

beforeEach(() => {
  setAppLocale('en-US')
  events.length = 0
})

test('tells what was typed once it has left, and only once', async () => {
  // Notes whether the sheet is open at the moment of the call; the expected false shows that the
  // text is told only after it has gone.
  const onConfirm = (text: string, title: string) => events.push(['confirm', text, title, isOpen()])
  const sheet = drawDriven(UniEditText, { ...listeners, onConfirm })
  sheet.open('', { titleValue: 'Rename', btnValue: 'Save', descriptionText: 'Seen by all' })
  await expect.element(page.getByText('Seen by all')).toBeVisible()
  await rest()
  // With an empty text, Save does nothing.
  await press('Save')
  await rest()
  expect(events).toEqual([])

  // A single space counts as a text and is told as it is, untrimmed.
  await field().fill(' ')
  await expect.element(page.getByRole('button', { name: 'Save' })).toBeEnabled()
  await rest()
  await doubleTap(middleOf(page.getByRole('button', { name: 'Save' }).element()))
  const told = [['confirm', ' ', 'Rename', false], ['after-leave']]
  await vi.waitFor(() => expect(events).toEqual(told))
})

test('takes a word that the keyboard still composes', async () => {
  const sheet = drawDriven(UniEditText, listeners)
  sheet.open('')
  await rest()
  await tap(middleOf(field().element()))
  await rest()
  // Leaves the word uncommitted, so it is lost if the sheet reads only finished input.
  await cdp().send('Input.imeSetComposition', { text: '会議', selectionStart: 2, selectionEnd: 2 })
  await press('Confirm')
  await vi.waitFor(() => expect(events[0]).toEqual(['confirm', '会議', 'Edit']))
})

test('a name has one line: Enter saves it, but ends a word that is being composed first', async () => {
  const sheet = drawDriven(UniEditText, { ...listeners, stays: true })
  sheet.open('')
  await rest()
  await tap(middleOf(field().element()))
  // The line break is dropped and the spaces stay, so this arrives as "Weekly meeting " on one
  // line.
  await cdp().send('Input.insertText', { text: 'Weekly\n meeting ' })
  await expect.element(field()).toHaveValue('Weekly meeting ')
  await cdp().send('Input.imeSetComposition', { text: '会議', selectionStart: 2, selectionEnd: 2 })
  // Commits the composed word. That alone must not save; only the Enter after it does.
  await cdp().send('Input.insertText', { text: '会議' })
  expect(events).toEqual([])
  await userEvent.keyboard('{Enter}')
  expect(events).toEqual([['confirm', 'Weekly meeting 会議', 'Edit']])
  sheet.close()
  await rest()
})

test('keeps the text for a host that could not save it', async () => {
  // Opens the sheet again from within the confirm, as a host does whose saving failed. The sheet
  // is declared below, which works because this runs only after a tap.
  const onConfirm = (text: string) => sheet.open(text)
  const sheet = drawDriven(UniEditText, { ...listeners, onConfirm })
  sheet.open('Weekly meeting')
  await rest()
  await press('Confirm')
  // This onConfirm records nothing, so after-leave stands alone.
  await vi.waitFor(() => expect(events).toEqual([['after-leave']]))
  await rest()
  await expect.element(field()).toHaveValue('Weekly meeting')
  await expect.element(page.getByRole('heading')).toHaveTextContent('Edit')
})

test('a confirmed text is not lost with its page', async () => {
  const sheet = ref<InstanceType<typeof UniEditText>>()
  const Page = ({ isLeft }: { isLeft: boolean }) =>
    isLeft ? null : h(UniEditText, { ...listeners, ref: sheet })
  const redraw = draw(Page, { isLeft: false })
  sheet.value?.open('Weekly meeting')
  await rest()
  await press('Confirm')
  // Catches the sheet while it is leaving, when the confirmed text is not told yet.
  await vi.waitUntil(() => document.querySelector('.popup-leave-active'))
  redraw({ isLeft: true })
  // There is no wait before this check, so both events have to be told while the page is being
  // removed.
  expect(events).toEqual([['confirm', 'Weekly meeting', 'Edit'], ['after-leave']])
})

test('a text that is too long stays whole, for its writer to cut', async () => {
  const sheet = drawDriven(UniEditText, { ...listeners, stays: true })
  const save = page.getByRole('button', { name: 'Confirm' })
  sheet.open('Draft', { maxLength: 20 })
  await rest()
  await tap(middleOf(field().element()))
  // "Draft" with a space and 17 letters makes 23 characters where 20 are allowed. The field keeps
  // them all.
  await cdp().send('Input.insertText', { text: ` ${'x'.repeat(17)}` })
  await expect.element(field()).toHaveValue(`Draft ${'x'.repeat(17)}`)
  await expect.element(page.getByRole('status')).toHaveTextContent('23/20')
  // Over the limit, Enter saves nothing.
  await userEvent.keyboard('{Enter}')
  expect(events).toEqual([])
  // Three deletions lead from 23 to 20. The limit itself is still accepted, and 14 of the 17
  // letters are left.
  await userEvent.keyboard('{Backspace>3/}')
  await expect.element(page.getByText('20/20')).toBeVisible()
  await save.click()
  expect(events).toEqual([['confirm', `Draft ${'x'.repeat(14)}`, 'Edit']])

  // The assistant gives longer names than people may.
  sheet.open('x'.repeat(24), { maxLength: 20 })
  // The sheet was opened with 24 letters, which lifts the limit from 20 to 24: another 24 pass, 25
  // do not.
  await field().fill('y'.repeat(24))
  await expect.element(save).toHaveAttribute('aria-disabled', 'false')
  await field().fill('y'.repeat(25))
  await expect.element(save).toHaveAttribute('aria-disabled', 'true')
  sheet.close()
  await rest()
})

test('cancelled, by a back press too, it says so at once and confirms nothing', async () => {
  const onClose = () => events.push(['close', isOpen()])
  const sheet = drawDriven(UniEditText, { ...listeners, onClose })
  sheet.open('Draft')
  await rest()
  await press('Cancel')
  await vi.waitFor(() => expect(events).toEqual([['close', true], ['after-leave']]))

  sheet.open('Again')
  await rest()
  expect(pressBackOnSurfaces()).toBe(true)
  // The first two entries come from the cancel by button above.
  await vi.waitFor(() => expect(events.slice(2)).toEqual([['close', true], ['after-leave']]))
})

test('a tap on its buttons hits them while the keyboard is up, which covers none of it', async () => {
  // Uncovers the page even if the test fails, so the next one starts with its full height.
  onTestFinished(() => coverPage(0))
  const sheet = drawDriven(UniEditText, listeners)
  const longTitle = `https://example.com/${'word'.repeat(20)}\n`.repeat(30)
  sheet.open(longTitle, { descriptionText: 'A long explanation. '.repeat(20) })
  await rest()
  await tap(middleOf(field().element()))
  coverPage(500)
  const card = () => document.querySelector('.edit-text-card')?.getBoundingClientRect()
  // The covered part is the lowest 500 pixels, so the card has to end above it.
  await expect.poll(() => card()?.bottom).toBeLessThanOrEqual(innerHeight - 500)
  await rest()
  // The long title and description must not push the card out at the top.
  expect(card()?.top).toBeGreaterThanOrEqual(0)
  expect(card()?.width).toBe(320)

  await press('Confirm')
  // The tap takes the focus from the field, which lets a keyboard go.
  expect(document.activeElement).toBe(document.body)
  await vi.waitFor(() => expect(events.at(-1)).toEqual(['after-leave']))
  // The two are the confirm and the after-leave.
  expect(events).toHaveLength(2)
})

test('shows its field where a keyboard leaves little room', async () => {
  onTestFinished(() => coverPage(0))
  const sheet = drawDriven(UniEditText, listeners)
  const titleValue = 'Rename this folder for all members of the team'
  sheet.open('Weekly meeting', { titleValue, btnValue: 'Save it for the whole team' })
  await rest()
  await tap(middleOf(field().element()))
  // Leaves 250 pixels of the page free.
  coverPage(innerHeight - 250)
  await rest()
  // Asks which element is drawn near the upper left corner of the field. If the field were
  // scrolled away or covered, another element or null would come back.
  const firstLine = () => {
    const { left, top } = field().element().getBoundingClientRect()
    return document.elementFromPoint(left + 20, top + 24)
  }
  await expect.poll(firstLine).toBe(field().element())
})
