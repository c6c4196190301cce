/*
 * Checks which picture and which lines the empty state shows for its props, and that its button
 * takes the colour of the workspace.
 */
import { expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { resolveWorkspaceTheme } from '@/common/workspaceTheme'
import { draw } from '@/testing/draw'
import UniEmpty from './uni-empty.vue'

const personal = resolveWorkspaceTheme('personal')
const team = resolveWorkspaceTheme('team')

// A picture that is passed in wins over the theme. For 'empty-list' the theme decides, and without
// props the general picture is shown.
test.each([
  [{}, '/static/public/empty.png'],
  [{ type: 'empty-list', theme: personal }, '/static/public/empty-list.png'],
  [{ type: 'empty-list', theme: team }, '/static/public/empty-team.png'],
  [{ imageSrc: '/static/photo-1.png', theme: team }, '/static/photo-1.png'],
])('%o shows the picture %s', (props, picture) => {
  draw(UniEmpty, props)
  expect(document.querySelector('img')?.getAttribute('src')).toBe(picture)
})

// Beside a title, a description takes the place of the text, so "Text" is gone from the third row.
test.each([
  [{ text: 'Text' }, ['Text']],
  [{ text: 'Text', title: 'Title' }, ['Title', 'Text']],
  [{ text: 'Text', title: 'Title', description: 'More' }, ['Title', 'More']],
  [{ title: 'Title' }, ['Title']],
])('%o says %j', (props, lines) => {
  draw(UniEmpty, props)
  const texts = document.querySelectorAll('.uni-empty :is(h2, p)')
  expect([...texts].map(({ textContent }) => textContent)).toEqual(lines)
})

test('its button has the colour of the space', async () => {
  const onChangeClick = vi.fn<() => void>()
  const redraw = draw(UniEmpty, { btnText: 'Record', onChangeClick })
  const button = page.getByRole('button', { name: 'Record' })
  await expect.element(button).toHaveStyle({ background: '#22282f', color: '#ffffff' })
  // Only the theme changes; the label and the listener of the first drawing stay, as the click
  // below shows.
  redraw({ theme: team })
  await expect.element(button).toHaveStyle({ background: '#1062ed' })
  await button.click()
  expect(onChangeClick).toHaveBeenCalledOnce()
})
