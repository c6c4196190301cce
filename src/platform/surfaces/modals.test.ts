/*
 * Opens dialogs and action sheets in a browser page and checks what their promises answer,
 * whatever closes them. Back presses and focus belong to the whole page, so a surface left open by
 * one test would take them from the next. The tests therefore close what they open, and a hook
 * waits until the dialogs are out of the document.
 */
import { afterEach, expect, onTestFinished, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { doubleTap, middleOf, tap } from '@/testing/touch'
import { pressBackOnSurfaces } from '../backPress'
import { sleep } from '../sleep'
import { showActionSheet, type OpenActionSheet } from './actionSheet'
import { showDialog, type Dialog, type DialogEnd, type OpenDialog } from './dialog'

const question: Dialog = { title: 'Delete?', confirmText: 'Delete', cancelText: 'Keep' }
/**
 * Must lie outside the panels of these tests.
 */
const besideIt = { x: 195, y: 60 }
const tapButton = (name: string) => page.getByRole('button', { name }).click()

// Closing only starts the fade: the element stays in the document until that ends, and the next
// test could still find it.
afterEach(() => vi.waitUntil(() => !document.querySelector('[role=dialog]')))

test.for<[string, (dialog: OpenDialog) => unknown, string]>([
  ['confirmed', () => tapButton('Delete'), 'confirm'],
  ['refused', () => tapButton('Keep'), 'cancel'],
  ['closed by a tap beside it', () => tap(besideIt), 'cancel'],
  ['closed by a back press', () => pressBackOnSurfaces(), 'cancel'],
  ['closed by code', (dialog) => dialog.close(), 'cancel'],
])('a dialog is %s', async ([, answer, end]) => {
  const dialog = showDialog(question)
  await answer(dialog)
  expect(await dialog.closed).toBe(end)
  // A second close must do nothing, and the back press must be free again: false means that nobody
  // took it.
  dialog.close()
  expect(pressBackOnSurfaces()).toBe(false)
})

test('a dialog with one button waits for that button', async () => {
  const dialog = showDialog({ content: 'The recording has stopped.', cancelText: '' })
  const ended = vi.fn<(end: DialogEnd) => void>()
  void dialog.closed.then(ended)
  // True says that the press was taken, not that it closed anything.
  expect(pressBackOnSurfaces()).toBe(true)
  await tap(besideIt)
  await page.getByText('The recording has stopped.').click()
  expect(ended).not.toHaveBeenCalled()
  await tapButton('OK')
  expect(await dialog.closed).toBe('confirm')
})

test('the tap that opens a dialog presses nothing in it', async () => {
  const opener = document.createElement('button')
  opener.style.cssText = 'position: fixed; inset: 0; width: 100%'
  document.body.append(opener)
  // Only measures where the confirm button will lie: the dialogs below ask the same question.
  const sample = showDialog(question)
  const confirmButton = middleOf(page.getByRole('button', { name: 'Delete' }).element())
  sample.close()

  const ended = vi.fn<(end: DialogEnd) => void>()
  for (const place of [besideIt, confirmButton]) {
    const opened = new Promise<void>((resolve) => {
      const open = () => {
        const dialog = showDialog(question)
        void dialog.closed.then(ended)
        resolve()
      }
      // A touch ends before its click is sent, so the click would find the dialog already open:
      // beside the panel it would cancel, on the button confirm.
      opener.addEventListener('touchend', open, { once: true })
    })
    await tap(place)
    await opened
    await sleep(300)
    expect(ended).not.toHaveBeenCalled()
    pressBackOnSurfaces()
    await vi.waitFor(() => expect(ended).toHaveBeenCalled())
    ended.mockClear()
  }
  opener.remove()
})

test('a double tap on its button presses nothing behind a dialog', async () => {
  const tapped = vi.fn<() => void>()
  addEventListener('click', tapped)
  onTestFinished(() => removeEventListener('click', tapped))
  const dialog = showDialog(question)
  await doubleTap(middleOf(page.getByRole('button', { name: 'Keep' }).element()))
  expect(await dialog.closed).toBe('cancel')
  // Leaves time for a late click of the second tap; the one that counts is the click on the
  // button.
  await sleep(100)
  expect(tapped).toHaveBeenCalledOnce()
})

test('of several dialogs the latest is in front, and the focus finds its way back', async () => {
  const field = document.createElement('input')
  document.body.append(field)
  field.focus()

  const first = showDialog({ title: 'First' })
  const second = showDialog({ title: 'Second' })
  expect(document.activeElement?.getAttribute('aria-label')).toBe('Second')
  // The field is inert behind the dialogs, so this must not move the focus.
  field.focus()
  expect(document.activeElement).not.toBe(field)

  pressBackOnSurfaces()
  expect(await second.closed).toBe('cancel')
  expect(document.activeElement?.getAttribute('aria-label')).toBe('First')
  first.close()
  expect(document.activeElement).toBe(field)
  field.remove()
})

test.for<[string, (sheet: OpenActionSheet) => unknown, number]>([
  ['its picked item', () => tapButton('Album'), 1],
  ['none when cancelled', () => tapButton('Cancel'), -1],
  ['none after a tap beside it', () => tap(besideIt), -1],
  ['none after a back press', () => pressBackOnSurfaces(), -1],
  ['none when code closes it', (sheet) => sheet.close(), -1],
])('an action sheet answers %s', async ([, answer, index]) => {
  // Indexes start at 0, so "Album" is 1; -1 stands for no choice.
  const sheet = showActionSheet({ items: ['Camera', 'Album'] })
  await answer(sheet)
  expect(await sheet.picked).toBe(index)
})
