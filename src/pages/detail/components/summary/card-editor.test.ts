/*
 * Runs the card editor in a browser through one save that gets no answer for a long time. A small
 * host holds the list of running saves, and `finish` stands for the late answer. The steps build
 * on each other: the first card's draft is left behind, a second card is written, and then the
 * first is opened again.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { h, ref } from 'vue'
import type { DetailCard } from '@/common/detail/recordDetail'
import { setAppLocale } from '@/common/i18n'
import { selectDetailModuleTexts } from '@/common/i18n/detailModuleTexts'
import { resolveWorkspaceTheme } from '@/common/workspaceTheme'
import { draw } from '@/testing/draw'
import CardEditor from './card-editor.vue'

const cardOf = (id: string): DetailCard => ({
  key: `user:${id}`,
  id,
  kind: 'user',
  title: `Card ${id}`,
  content: `Text ${id}`,
  status: '',
})

test('a card that takes long to save lets its writer go on with another one', async () => {
  setAppLocale('en-US')
  const saving = ref<string[]>([])
  const editor = ref<InstanceType<typeof CardEditor>>()
  const Host = () =>
    h(CardEditor, {
      ref: editor,
      saving: saving.value,
      copy: selectDetailModuleTexts('en-US'),
      theme: resolveWorkspaceTheme('personal'),
      // Nothing ends a save here: `card:user:1` stays in the list until the second save replaces
      // it.
      onSave: (key: string) => (saving.value = [`card:${key}`]),
    })
  draw(Host, {})
  const field = page.getByRole('textbox')
  editor.value?.open(cardOf('1'))
  await field.fill('Mine')
  // With only the timeouts faked, 8000 ms pass at once.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  onTestFinished(() => void vi.useRealTimers())
  await page.getByRole('button', { name: 'Save' }).click()
  await page.getByRole('button', { name: 'Cancel' }).click()
  await expect.element(field).toHaveValue('Mine')
  await vi.advanceTimersByTimeAsync(8000)
  await page.getByRole('button', { name: 'Close' }).click()
  await vi.advanceTimersByTimeAsync(1000)
  vi.useRealTimers()

  editor.value?.open(cardOf('2'))
  await field.fill('Next')
  // The first card's answer comes while the second is open; the Save below must still report
  // `user:2`.
  editor.value?.finish('user:1')
  await page.getByRole('button', { name: 'Save' }).click()
  expect(saving.value).toEqual(['card:user:2'])
  // The first one may have failed.
  editor.value?.finish('user:2')
  // The draft `Mine` has to win over `Text 1`, which the card brings along.
  editor.value?.open(cardOf('1'))
  await expect.element(field).toHaveValue('Mine')

  // They are writing elsewhere when it is saved after all.
  editor.value?.close()
  const other = document.body.appendChild(document.createElement('input'))
  onTestFinished(() => other.remove())
  other.focus()
  // A late answer must not pull the focus out of the other field.
  editor.value?.finish('user:1')
  expect(document.activeElement).toBe(other)
})
