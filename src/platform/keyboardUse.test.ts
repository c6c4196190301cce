import { expect, onTestFinished, test } from 'vitest'
import { userEvent } from 'vitest/browser'
import { markKeyboardUse } from './keyboardUse'

await import('./phone.css')

test('the focus is shown to who moves about by keys, not to who has typed a text', async () => {
  markKeyboardUse()
  const field = document.createElement('input')
  const button = document.createElement('button')
  document.body.append(field, button)
  onTestFinished(() => [field, button].forEach((element) => element.remove()))
  const ring = () => getComputedStyle(button).outlineStyle

  await userEvent.type(field, 'a')
  button.focus()
  expect(ring()).toBe('none')

  await userEvent.click(field)
  await userEvent.keyboard('{Tab}')
  expect([document.activeElement, ring()]).toEqual([button, 'solid'])
})
