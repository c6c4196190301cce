/*
 * Follows the push setup through changes of login and through taps on notifications. The first
 * test reads the stored device ID and the registration requests; the second watches which page
 * opens, and in which space, after the user's answer. Requests and page calls are spied on, and
 * the page calls of the second test are answered without opening anything.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { setAppLocale } from '@/common/i18n'
import { apiRequest } from '@/common/request'
import { storedText } from '@/common/storedText'
import { selectSpace } from '@/common/team/teamSpaces'
import { captureWorkspaceContext, workspaceScopeKey } from '@/common/team/workspaceContext'
import { openPage, restartAt } from '@/platform/pages/pages'
import { resetUser } from '@/store/userStore'
import { teamSession } from '@/store/workspaceSession'
import { enterOwnTeam } from '@/testing/ownTeam'
import { signIn } from '@/testing/signIn'
import { openFromNotification, setupPush } from './pushSetup'

vi.mock('@/common/request', { spy: true })
vi.mock('@/platform/pages/pages', { spy: true })

const phoneId = () => storedText('push_clientid')
/**
 * The bodies of the registration requests so far, in order.
 */
const registered = () =>
  vi
    .mocked(apiRequest)
    .mock.calls.filter(([{ url }]) => url === 'api/user/client-id')
    .map(([{ data }]) => data)

test('a phone gets no more pushes for a login that ended, and is registered for the one that took its place', async () => {
  await signIn()
  setupPush()
  await expect.poll(phoneId).not.toBe('')
  const first = phoneId()
  await expect.poll(registered).toEqual([{ client_id: first }])

  await signIn('13800000010')
  // The watcher of the token runs synchronously, so the old ID is already gone here, while the new
  // one is still to come.
  expect(phoneId()).toBe('')
  await expect.poll(phoneId).not.toBe('')
  const second = phoneId()
  expect(second).not.toBe(first)
  await expect.poll(registered).toEqual([{ client_id: first }, { client_id: second }])

  // Signing out restarts the push service as well, but without a login the third ID is registered
  // for nobody.
  resetUser()
  await expect.poll(phoneId).not.toBe('')
  expect([first, second]).not.toContain(phoneId())
  expect(registered()).toHaveLength(2)
})

test('a tap on what is in another space offers to go there, and opens it then', async () => {
  setAppLocale('en-US')
  await enterOwnTeam('Harbour')
  onTestFinished(() => selectSpace(''))
  const { teamId } = teamSession
  const space = workspaceScopeKey(captureWorkspaceContext())
  const record = { type: 'audio.file.completed', public_id: 'aud_1', team_id: teamId }
  vi.mocked(openPage).mockResolvedValue(true)
  vi.mocked(restartAt).mockResolvedValue(true)
  // The target opens half a second after the tap; the click waits until the question is there.
  const tap = async (extra: object, answer: string) => {
    openFromNotification({ title: '', content: '', extra })
    await page.getByRole('button', { name: answer }).click()
  }

  // Leaves the team, so that the record lies in another space than the current one.
  await selectSpace('')
  await tap(record, 'Cancel')
  await tap(record, 'Switch space')
  // One call after two taps: the cancelled one opened nothing.
  await expect.poll(() => vi.mocked(openPage).mock.calls).toHaveLength(1)
  expect(openPage).toHaveBeenCalledWith('/pages/detail/index?record_id=aud_1')
  expect(teamSession.teamId).toBe(teamId)

  await selectSpace('')
  await tap({ type: 'calendar.reminder', recordId: 'aud_1', space }, 'Switch space')
  await expect
    .poll(() => vi.mocked(restartAt).mock.calls.flat())
    .toEqual(['/pages/index/index?type=todos'])
  expect(teamSession.teamId).toBe(teamId)

  // Nobody is asked to leave for a reminder that names no space, or one of another account.
  const othersSpace = workspaceScopeKey({ account: 'usr_other', teamId: 'team_other', server: '' })
  // No button is clicked here: the to-do list has to open in the current space without a question.
  for (const named of [undefined, othersSpace]) {
    vi.mocked(restartAt).mockClear()
    const extra = { type: 'calendar.reminder', space: named }
    openFromNotification({ title: '', content: '', extra })
    await expect.poll(() => vi.mocked(restartAt).mock.calls).toHaveLength(1)
  }
})
