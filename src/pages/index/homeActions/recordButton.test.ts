/*
 * Checks what becomes of a tap on the record button while the space is still being restored: it
 * waits, then begins one recording, is dropped, or ends with the reason why nothing can be
 * recorded. `tapAtStart` sets up that state and makes the first tap.
 */
import { expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { ref } from 'vue'
import { setAppLocale } from '@/common/i18n'
import { openRecordingPage } from '@/common/records/recordingEntry'
import { authorizeTeamAction } from '@/common/team/teamAccess'
import { userInfo } from '@/store/userInfo'
import { isWorkspaceUsable, workspaceBoot, writeLoginToken } from '@/store/workspaceSession'
import { createRecordButton } from './recordButton'

vi.mock('@/common/records/recordingEntry')
vi.mock('@/common/team/teamAccess')

function tapAtStart() {
  setAppLocale('en-US')
  writeLoginToken('login')
  userInfo.isLogin = true
  Object.assign(workspaceBoot, { token: 'login', mode: 'restore', status: 'loading' })
  // The mock is shared by the tests, so calls from an earlier one would be counted here.
  vi.mocked(openRecordingPage).mockClear()
  vi.mocked(authorizeTeamAction).mockResolvedValue(true)
  const isVisible = ref(true)
  // Wraps the real check, so that a test can see what it returned.
  const ensureWorkspaceUsable = vi.fn<() => boolean>(isWorkspaceUsable)
  const button = createRecordButton({ ensureWorkspaceUsable, isNavigating: () => false, isVisible })
  const started = button.startRecordingFromHome()
  expect(openRecordingPage).not.toHaveBeenCalled()
  return { ...button, isVisible, ensureWorkspaceUsable, started }
}

test('a tap that comes before the team is there begins one recording as soon as it is', async () => {
  const { started, startRecordingFromHome } = tapAtStart()
  // The second tap replaces the first one's wish, so only one of the two goes on.
  const again = startRecordingFromHome()
  workspaceBoot.status = 'ready'
  await Promise.all([started, again])
  expect(openRecordingPage).toHaveBeenCalledOnce()
})

type Start = ReturnType<typeof tapAtStart>

test.each<[string, (start: Start) => unknown]>([
  ['the team is gone', () => (workspaceBoot.status = 'choose')],
  ['its user does something else', ({ dropEarlyTap }) => dropEarlyTap()],
  ['its user leaves the page', ({ isVisible }) => (isVisible.value = false)],
  ['its user cancels it', () => page.getByRole('button', { name: 'Cancel' }).click()],
])('it is dropped when %s', async (_, happen) => {
  const start = tapAtStart()
  await happen(start)
  // Being dropped ends the wait, so this settles although the space is still not ready.
  await start.started
  // Becoming ready afterwards must not revive the dropped tap.
  workspaceBoot.status = 'ready'
  await new Promise(requestAnimationFrame)
  expect(openRecordingPage).not.toHaveBeenCalled()
})

test('when the team can’t be entered, its user learns why nothing is recorded', async () => {
  const { started, ensureWorkspaceUsable } = tapAtStart()
  // A failure ends the wait as well, and the tap then runs into the guard.
  workspaceBoot.status = 'failed'
  await started
  expect(ensureWorkspaceUsable).toHaveReturnedWith(false)
  expect(openRecordingPage).not.toHaveBeenCalled()
})
