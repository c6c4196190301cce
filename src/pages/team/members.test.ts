/*
 * Drives the members page in a real browser as the owner of a team, and checks what the confirm
 * sheet says while a change runs or is refused. The tests share one page and must run in this
 * order: the first leaves zoe disabled, and the second needs the button that enables her.
 */
import { expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { setAppLocale } from '@/common/i18n'
import { fetchTeamMembers, requestMemberAction } from '@/common/team/teamApi'
import { parseTeamMemberPage } from '@/common/team/teamMembers'
import { teamSession } from '@/store/workspaceSession'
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
  // Holds the title from before the click, since the observer reports only what comes later.
  const titles = new Set([title()])
  const changes = new MutationObserver(() => titles.add(title()))
  // Text that is replaced inside the same heading is reported as character data, not as a new
  // child.
  changes.observe(document.body, { subtree: true, childList: true, characterData: true })
  await page.getByRole('button', { name: 'Disable account' }).click()
  await vi.waitFor(() => expect(title()).toBeUndefined())
  changes.disconnect()
  // A set keeps the order of arrival, so a title that turned to "Enable account" once the list
  // showed the new status would be a third entry.
  expect([...titles]).toEqual(['Disable account', undefined])
  await expect.element(page.getByText('Account disabled')).toBeVisible()
})

test('who was about to enable a member does not disable them after a colleague was faster', async () => {
  const { token } = teamSession
  const { data } = await fetchTeamMembers(token, 1)
  const zoe = parseTeamMemberPage(data, '', 1, 50, '').members.find(({ name }) => name === 'zoe')
  await page.getByRole('button', { name: /^zoe/ }).click()
  await page.getByRole('button', { name: 'Enable account' }).click()
  // Goes past the page, whose list still says disabled. The next click therefore sends a target
  // whose status differs from the one found, and is refused.
  await requestMemberAction(token, zoe?.publicId ?? '', 'status', { status: 'active' })
  await page.getByRole('button', { name: 'Enable account' }).click()
  await expect.element(page.getByText('Somebody else has just changed this member.')).toBeVisible()
  await expect.element(page.getByText('Account active')).toBeVisible()
  expect(document.querySelector('.confirm-sheet .confirm')).toBeNull()
})
