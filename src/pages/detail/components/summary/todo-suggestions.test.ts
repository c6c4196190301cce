/*
 * Draws the list of suggested to-dos and plays the page around it: `show` passes the suggestions
 * in, `redraw` replaces them or other props later, and `onResolve` records the answers. The tests
 * cover what happens to ticks and to the open question when suggestions change, the limit on one
 * answer, and the lock while an earlier answer is unsettled.
 */
import { expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import type { TodoSuggestion } from '@/common/detail/recordTodos'
import { selectDetailModuleTexts } from '@/common/i18n/detailModuleTexts'
import { resolveWorkspaceTheme } from '@/common/workspaceTheme'
import { draw } from '@/testing/draw'
import TodoSuggestions from './todo-suggestions.vue'

function suggest(count: number): TodoSuggestion[] {
  return Array.from({ length: count }, (_, at) => ({
    id: `s${at}`,
    title: `Task ${at}`,
    description: '',
    deadline: '',
    assignee: '',
  }))
}

function show(suggestions: TodoSuggestion[]) {
  const onResolve = vi.fn<(ids: string[], accept: boolean) => void>()
  const redraw = draw(TodoSuggestions, {
    suggestions,
    retry: false,
    busy: false,
    active: true,
    citedId: '',
    copy: selectDetailModuleTexts('en-US'),
    theme: resolveWorkspaceTheme('personal'),
    onResolve,
  })
  return { onResolve, redraw }
}

const dialog = page.getByText('selected suggestions to your tasks?')
/**
 * Without `exact`, `Task 1` would also match `Task 10` in the long list.
 */
const tick = (name: string) => page.getByRole('checkbox', { name, exact: true })

test('only one that changed has to be chosen again, and its question closes', async () => {
  const [first, second, ...rest] = suggest(4)
  if (!first || !second) throw new Error('nothing to suggest')
  const { onResolve, redraw } = show([first, second, ...rest])
  await tick('Task 0').click()
  await tick('Task 1').click()
  await page.getByText('Add to tasks (2)').click()
  await expect.element(dialog).toBeVisible()
  // New objects with the same contents must keep both ticks, so a mere reload of the list costs
  // the user nothing.
  redraw({ suggestions: [{ ...first }, { ...second }, ...rest] })
  await expect.element(page.getByText('Add to tasks (2)')).toBeVisible()
  // The first suggestion is unchanged and stays ticked. The second has a new title, so its tick
  // goes, and with it the question that was asked about two.
  redraw({ suggestions: [first, { ...second, title: 'Task 1, but later' }, ...rest] })
  await expect.element(dialog).not.toBeInTheDocument()

  await page.getByText('Add to tasks (1)').click()
  // The button in the list carries a count, `Add to tasks (1)`, so the exact name passes it by.
  await page.getByRole('button', { name: 'Add to tasks', exact: true }).last().click()
  // Just `s0` is accepted; `s1` was not ticked again after its change.
  await vi.waitFor(() => expect(onResolve.mock.calls).toEqual([[['s0'], true]]))
})

test('no more than a hundred are taken at a time', async () => {
  show(suggest(102))
  // Of the 102 suggestions, `Task 0` to `Task 99` get ticked, which leaves `Task 101` as one
  // beyond the limit.
  await tick('Select all').click()
  await expect.element(page.getByText('Add to tasks (100)')).toBeVisible()
  // It lies below the screen.
  tick('Task 101').element().dispatchEvent(new MouseEvent('click'))
  await expect.element(tick('Task 101')).not.toBeChecked()
  await expect.element(page.getByText('Select up to 100')).toBeVisible()
})

test('nothing else is answered while nobody knows what became of the last answer', async () => {
  const { onResolve, redraw } = show(suggest(2))
  // `retry` alone has to hold back both a dismissal and a new tick, as `busy` stays false.
  redraw({ retry: true })
  await page.getByRole('button', { name: 'Dismiss' }).first().click()
  await tick('Task 0').click()
  await expect.element(tick('Task 0')).not.toBeChecked()
  expect(onResolve).not.toHaveBeenCalled()
})
