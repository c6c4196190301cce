/*
 * Opens the template picker once for each row of a table, checks which template it shows, clicks
 * the confirm button and compares the ids that were handed over.
 */
import { expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { drawDriven } from '@/testing/draw'
import TemplatePicker from './detail-tempalte-modal.vue'

/**
 * The ids are 7, 8 and 9, so 8 is `Interview`, while 99 matches none and leads to the first.
 */
const templateCardsList = ['Minutes', 'Interview', 'Lecture'].map((name, index) => ({
  id: index + 7,
  name,
  desc: `About ${name}`,
  preview_url: '',
}))

test.for([
  ['opens on the recommended template', { selectedTemplateId: 8 }, 'Interview', [8]],
  ['opens on the first one without a recommendation', { selectedTemplateId: 99 }, 'Minutes', [7]],
  ['offers nothing in a shared record', { isShare: true }, 'Minutes', []],
  ['waits while a template is filled in', { isGeneratingTemplate: true }, 'Minutes', []],
  ['confirms nothing without templates', { templateCardsList: [] }, '暫無範本', []],
] as const)('the picker %s', async ([, props, shown, chosen]) => {
  const onConfirmSelect = vi.fn<(id: number) => void>()
  const picker = drawDriven(TemplatePicker, { templateCardsList, ...props, onConfirmSelect })
  picker.open()
  const confirm = page.getByRole('button', { name: '確認產生' })
  await expect.element(confirm).toBeVisible()
  await expect.element(page.getByText(shown, { exact: true })).toBeVisible()
  // Playwright itself never taps a button that says that it is disabled.
  confirm.element().dispatchEvent(new MouseEvent('click', { bubbles: true }))
  // `flat` turns the calls `[[8]]` into `[8]`; without a call it stays `[]`, so a second
  // confirmation would show too.
  expect(onConfirmSelect.mock.calls.flat()).toEqual(chosen)
})
