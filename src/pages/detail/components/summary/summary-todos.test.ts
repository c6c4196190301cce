/*
 * Checks that a to-do whose save hangs doesn't block the editor for the others. The first to-do is
 * edited and saved, its editor is left after a long wait, and the second is opened while the first
 * still counts as busy.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import type { RecordTodo } from '@/common/detail/recordTodos'
import { setAppLocale } from '@/common/i18n'
import { selectDetailModuleTexts } from '@/common/i18n/detailModuleTexts'
import { resolveWorkspaceTheme } from '@/common/workspaceTheme'
import { freshDetailState } from '@/store/detail/detailState'
import { draw } from '@/testing/draw'
import SummaryTodos from './summary-todos.vue'

const todoOf = (title: string): RecordTodo => ({
  id: title,
  title,
  description: '',
  deadline: '',
  done: false,
  indexShow: false,
})

test('while one to-do takes long to save, another one can be changed', async () => {
  setAppLocale('en-US')
  const state = { ...freshDetailState(), todos: ['Call Mei', 'Paint'].map(todoOf) }
  const redraw = draw(SummaryTodos, {
    state,
    copy: selectDetailModuleTexts('en-US'),
    theme: resolveWorkspaceTheme('personal'),
    active: true,
    readOnly: false,
    citedId: '',
    // The `saved` callback is never called and the busy entry never removed, so this save stays
    // open to the end of the test.
    onSaveTodo: (id: string) => redraw({ state: { ...state, busy: [`todo:${id}`] } }),
  })
  async function edit(title: string) {
    await page.getByRole('button', { name: title }).click()
    await page.getByRole('button', { name: 'Edit todo list' }).click()
  }
  // A locator looks the element up anew at each use, so it serves both editors.
  const field = page.getByRole('textbox').first()
  await edit('Call Mei')
  await field.fill('Call Mei today')
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  onTestFinished(() => void vi.useRealTimers())
  await page.getByRole('button', { name: 'Save' }).click()
  await expect.element(field).toBeDisabled()
  await vi.advanceTimersByTimeAsync(8000)
  await page.getByRole('button', { name: 'Cancel' }).click()
  await vi.advanceTimersByTimeAsync(1000)
  vi.useRealTimers()

  await edit('Paint')
  await expect.element(field).toHaveValue('Paint')
  // Only the to-do that is being saved may lock its fields.
  await expect.element(field).toBeEnabled()
})
