import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { cdp, page, userEvent } from 'vitest/browser'
import { setAppLocale } from '@/common/i18n'
import { drawDriven } from '@/testing/draw'
import UniTodoEditPopup, { type TodoDraft } from './uni-todo-edit-popup.vue'

const confirm = vi.fn<(draft: TodoDraft) => void>()
const title = page.getByRole('textbox', { name: 'Enter todo list...' })
const reminder = page.getByRole('switch')
const save = page.getByRole('button', { name: 'Save' })
const picker = page.getByRole('dialog', { name: 'Due time' })
const deadline = '2026-03-10 14:05:00'

beforeEach(() => {
  setAppLocale('en-US')
  confirm.mockClear()
})

test('a reminder needs a deadline, and is asked for one', async () => {
  drawDriven(UniTodoEditPopup, { onConfirm: confirm }).open({ enableReminder: true })
  await expect.element(save).toBeDisabled()
  // Blanks alone are no title, so saving stays disabled.
  await title.fill('  ')
  await expect.element(save).toBeDisabled()
  await title.fill('Call Lena')

  // It was opened with a reminder but without a deadline, so the switch must start off.
  await expect.element(reminder).not.toBeChecked()
  // Switching on opens the picker, and the choice there decides: cancelling leaves the reminder
  // off, confirming sets it together with a deadline.
  await reminder.click()
  await picker.getByRole('button', { name: 'Cancel' }).click()
  await expect.element(picker).not.toBeInTheDocument()
  await expect.element(reminder).not.toBeChecked()
  await reminder.click()
  await picker.getByRole('button', { name: 'Confirm' }).click()
  await expect.element(reminder).toBeChecked()
  await save.click()
  expect(confirm.mock.lastCall?.[0]).toMatchObject({ title: 'Call Lena', enableReminder: true })

  // The popup is still open after saving. Clearing the deadline must take the reminder with it.
  await page.getByRole('button', { name: 'Clear' }).click()
  await expect.element(reminder).not.toBeChecked()
  await save.click()
  expect(confirm.mock.lastCall?.[0]).toMatchObject({ deadline: '', enableReminder: false })
})

test('a description that is too long stays whole, and is saved once it was cut', async () => {
  drawDriven(UniTodoEditPopup, { onConfirm: confirm }).open({ title: 'Call Lena' })
  const description = page.getByRole('textbox', { name: 'Add a description' })
  await description.click()
  // The browser inserts all 501 characters at once, as a paste would. The text must not be cut
  // silently: the counter shows 501/500 and saving is disabled until one character is deleted.
  await cdp().send('Input.insertText', { text: 'x'.repeat(501) })
  await expect.element(page.getByRole('status')).toHaveTextContent('501/500')
  await expect.element(save).toBeDisabled()
  await userEvent.keyboard('{Backspace}')
  await save.click()
  expect(confirm.mock.lastCall?.[0].content).toBe('x'.repeat(500))
})

test('the deadline alone can be picked, and the rest comes back as it was', async () => {
  const todo = {
    mode: 'deadline' as const,
    todoId: 7,
    title: 'Call Lena',
    // The assistant writes as much as it likes.
    content: 'Soon. '.repeat(100),
    deadline,
  }
  // The content has 600 characters, over the limit of 500, but it is not being edited here and so
  // must not stop the picker from confirming.
  drawDriven(UniTodoEditPopup, { onConfirm: confirm }).open({ ...todo, pickerOnly: true })
  await picker.getByRole('button', { name: 'Confirm' }).click()
  // The draft comes back with the fields the caller left out filled in. Of the deadline just the
  // time is compared; the date is left open.
  expect(confirm.mock.lastCall?.[0]).toEqual({
    ...todo,
    deadline: expect.stringMatching(/ 14:05:00$/),
    dialogTitle: '',
    enableReminder: false,
    pickerOnly: true,
  })
  await expect.element(title).not.toBeInTheDocument()
})

test('a long title can be read whole, also where fields do not grow by themselves', async () => {
  // Both halves are needed: the mock tells the component that the browser lacks the feature, and
  // the style keeps the browser from growing the field after all.
  const supports = vi.spyOn(CSS, 'supports').mockReturnValue(false)
  const style = document.createElement('style')
  style.textContent = 'textarea { field-sizing: fixed !important }'
  document.head.append(style)
  onTestFinished(() => {
    supports.mockRestore()
    style.remove()
  })
  // The height of text that is scrolled out of view; 0 means that the title can be read whole.
  const hidden = () => {
    const field = title.element()
    return field.scrollHeight - field.clientHeight
  }
  const words = 'Send the revised budget to Lena before the board meets, and the plan. '
  drawDriven(UniTodoEditPopup, { onConfirm: confirm }).open({ title: words })
  await expect.element(title).toBeVisible()
  expect(hidden()).toBe(0)
  await title.fill(words + words)
  // Polled, because the field may be resized only after the new text has been drawn.
  await expect.poll(hidden).toBe(0)
})
