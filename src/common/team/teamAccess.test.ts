/*
 * Puts given service answers in front of the access checks and looks at what comes out: the kind
 * of refusal, or the toast that the user sees. A test starts online, signed in and in team t1, and
 * then changes role, connection, clock or space as it needs. The module under test keeps its
 * running lookups and its last permission from one test to the next, so operations and teams have
 * to be chosen with the earlier tests in mind.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { isConnected } from '@/platform/plugins/ts-networkInfo'
import { writeStorage } from '@/platform/storage'
import { userInfo } from '@/store/userInfo'
import { resetTeamSession, teamSession, workspaceBoot } from '@/store/workspaceSession'
import { setAppLocale } from '../i18n'
import { showAppToast } from '../toast'
import {
  authorizeTeamAction,
  checkAccessAfterTap,
  checkTeamAccess,
  explainTeamDenial,
  reportTeamAccessError,
} from './teamAccess'
import type { TeamOperation } from './teamAccessTexts'
import { fetchCurrentTeam } from './teamApi'
import { captureWorkspaceContext, WorkspaceAccessError } from './workspaceContext'

// A given answer stands in for the whole of `fetchCurrentTeam`, so its call of `followTeam` after
// a 200 doesn't run either.
vi.mock('./teamApi', { spy: true })
vi.mock('../toast', { spy: true })
vi.mock('@/platform/plugins/ts-networkInfo', { spy: true })

beforeEach(() => {
  vi.mocked(showAppToast).mockReset()
  vi.mocked(fetchCurrentTeam).mockReset()
  vi.mocked(isConnected).mockReturnValue(true)
  setAppLocale('en-US')
  writeStorage('token', 'login')
  userInfo.user_id = 'u1'
  Object.assign(workspaceBoot, { account: 'u1', token: 'login', status: 'ready' })
  // The reset leaves the user in the personal space, so the team has to be assigned after it.
  resetTeamSession()
  Object.assign(teamSession, { teamId: 't1', token: 'space', ownerToken: 'login' })
})

function answerMember(role: string, status = 'active', code = 200) {
  const data = { current_member: { role, status } }
  vi.mocked(fetchCurrentTeam).mockResolvedValue({ code, message: '', data })
}

/**
 * A failure that has no `kind` comes out as undefined and so matches no expected outcome.
 */
async function outcomeOf(operation: TeamOperation) {
  try {
    await checkTeamAccess(captureWorkspaceContext(), operation)
    return 'allowed'
  } catch (failure) {
    return (failure as WorkspaceAccessError).kind
  }
}

const shownTexts = () => vi.mocked(showAppToast).mock.calls.map(([{ title }]) => title)

// The outcomes stand in the order send, invite, transfer. A disabled owner fails `mayDo` like one
// who has left, but `isDisabled` changes the kind. With 401 and 403, `isOutOfTeam` has to come to
// false, or the kind would be 'gone'.
test.each<[role: string, status: string, code: number, outcomes: string[]]>([
  ['member', 'active', 200, ['allowed', 'forbidden', 'forbidden']],
  ['guest', 'active', 200, ['allowed', 'forbidden', 'forbidden']],
  ['admin', 'active', 200, ['allowed', 'allowed', 'forbidden']],
  ['owner', 'active', 200, ['allowed', 'allowed', 'allowed']],
  ['owner', 'disabled', 200, ['disabled', 'disabled', 'disabled']],
  ['owner', 'left', 200, ['forbidden', 'forbidden', 'forbidden']],
  ['owner', 'active', 401, ['login', 'login', 'login']],
  ['owner', 'active', 403, ['forbidden', 'forbidden', 'forbidden']],
  ['owner', 'active', -1, ['failed', 'failed', 'failed']],
])('%s, %s, answer %i: to send, to invite, to transfer is %j', async (role, status, code, all) => {
  answerMember(role, status, code)
  const operations = ['send', 'inviteMembers', 'transfer'] as const
  expect(await Promise.all(operations.map(outcomeOf))).toEqual(all)
})

test('in the personal space everything is allowed, also offline', async () => {
  vi.mocked(isConnected).mockReturnValue(false)
  expect(await outcomeOf('recording')).toBe('offline')
  resetTeamSession()
  expect(await outcomeOf('recording')).toBe('allowed')
  expect(fetchCurrentTeam).not.toHaveBeenCalled()
})

test('the same question, asked twice at once, goes out once', async () => {
  answerMember('member')
  await Promise.all([outcomeOf('send'), outcomeOf('send'), outcomeOf('edit')])
  // Both 'send' checks share one entry in `teamAccessInFlight`, while 'edit' has a key of its own:
  // two requests for three checks. The entry goes once it is answered, so the next 'send' makes a
  // third.
  expect(fetchCurrentTeam).toHaveBeenCalledTimes(2)
  await outcomeOf('send')
  expect(fetchCurrentTeam).toHaveBeenCalledTimes(3)
})

test('the page that a tap has opened does not ask again, for a while and in the same team', async () => {
  answerMember('member')
  const check = () => checkAccessAfterTap(captureWorkspaceContext(), 'recording')
  expect(await authorizeTeamAction('recording')).toBe(true)
  await check()
  expect(fetchCurrentTeam).toHaveBeenCalledOnce()

  answerMember('member', 'disabled')
  // 11 s is past the 10 s of `tapPatience`, so the same key no longer counts as fresh.
  const clock = vi.spyOn(performance, 'now').mockReturnValue(performance.now() + 11_000)
  await expect(check()).rejects.toMatchObject({ kind: 'disabled' })
  clock.mockRestore()
  // With the real clock back, the permission is still young enough; now the other team in the key
  // forces the question.
  teamSession.teamId = 't2'
  await expect(check()).rejects.toMatchObject({ kind: 'disabled' })
})

test('a refusal names what was refused, and who can help', async () => {
  answerMember('admin')
  expect(await authorizeTeamAction('transfer')).toBe(false)
  answerMember('member')
  expect(await authorizeTeamAction('settings')).toBe(false)
  // The check made here can only replace the prepared 'forbidden' by 'disabled' or 'gone', so an
  // active member reads the plain refusal.
  expect(await explainTeamDenial('file-write')).toBe(true)
  expect(shownTexts()).toEqual([
    'Your role does not allow you to transfer ownership. Only the team owner can do this. Contact the team owner.',
    'Your role does not allow you to edit team details. Contact the team owner or an administrator.',
    'Your role does not allow you to edit files. Contact the team owner or an administrator.',
  ])
})

test('who waits for the answer sees it after half a second, and can give up', async () => {
  vi.mocked(fetchCurrentTeam).mockReturnValue(new Promise(() => {}))
  const answers = [authorizeTeamAction('recording'), authorizeTeamAction('todo')]
  const sign = page.getByRole('alert')
  await expect.element(sign).toHaveTextContent('Checking your team access…')
  await page.getByRole('button', { name: 'Cancel' }).click()
  expect(await Promise.all(answers)).toEqual([false, false])
  await expect.element(sign).not.toBeInTheDocument()
  expect(showAppToast).not.toHaveBeenCalled()
})

test('nobody is told in one space of a refusal in another', async () => {
  const context = captureWorkspaceContext()
  vi.mocked(fetchCurrentTeam).mockImplementation(async () => {
    // The user moves on while the answer is under way: 't1' becomes 't1 and on', and the next
    // request adds the same again. So the context taken before a request is out of date after it.
    teamSession.teamId += ' and on'
    return { code: 403, message: '', data: null }
  })
  expect(await authorizeTeamAction('send')).toBe(false)
  expect(await explainTeamDenial('send')).toBe(true)
  reportTeamAccessError(new WorkspaceAccessError('forbidden', '', context))
  expect(showAppToast).not.toHaveBeenCalled()

  resetTeamSession()
  expect(await explainTeamDenial('send')).toBe(false)
})
