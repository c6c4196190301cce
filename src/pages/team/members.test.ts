import { expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { setAppLocale } from '@/common/i18n'
import { enterOwnTeam } from '@/testing/ownTeam'
import { pageOf, startPages } from '@/testing/pages'
import Members from './members.vue'

test('what the owner has confirmed stands there until the sheet has closed', async () => {
  setAppLocale('en-US')
  await enterOwnTeam('Members page')
  await startPages([pageOf('/pages/team/members', Members, { isEntry: true })])
  await page.getByRole('button', { name: /^zoe/ }).click()
  await page.getByRole('button', { name: 'Disable account' }).click()

  const title = () => document.querySelector('.confirm-sheet h2')?.textContent
  const titles = new Set([title()])
  const changes = new MutationObserver(() => titles.add(title()))
  changes.observe(document.body, { subtree: true, childList: true, characterData: true })
  await page.getByRole('button', { name: 'Disable account' }).click()
  await vi.waitFor(() => expect(title()).toBeUndefined())
  changes.disconnect()
  expect([...titles]).toEqual(['Disable account', undefined])
  await expect.element(page.getByText('Account disabled')).toBeVisible()
})
