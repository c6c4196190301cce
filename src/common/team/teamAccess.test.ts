import { beforeEach, expect, test, vi } from 'vitest'
import { isConnected } from '@/platform/plugins/ts-networkInfo'
import { writeStorage } from '@/platform/storage'
import { userInfo } from '@/store/userInfo'
import { resetTeamSession, teamSession, workspaceBoot } from '@/store/workspaceSession'
import { setAppLocale } from '../i18n'
import { showAppToast } from '../toast'
import {
  authorizeTeamAction,
  checkTeamAccess,
  explainTeamDenial,
  reportTeamAccessError,
} from './teamAccess'
import type { TeamOperation } from './teamAccessTexts'
import { fetchCurrentTeam, switchTeam } from './teamApi'
import { refusalInSpace } from './teamEntry'
import { captureWorkspaceContext, WorkspaceAccessError } from './workspaceContext'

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
  resetTeamSession()
  Object.assign(teamSession, { teamId: 't1', token: 'space', ownerToken: 'login' })
})

function answerMember(role: string, status = 'active', code = 200) {
  const data = { current_member: { role, status } }
  vi.mocked(fetchCurrentTeam).mockResolvedValue({ code, message: '', data })
}

async function outcomeOf(operation: TeamOperation) {
  try {
    await checkTeamAccess(captureWorkspaceContext(), operation)
    return 'allowed'
  } catch (failure) {
    return (failure as WorkspaceAccessError).kind
  }
}

const shownTexts = () => vi.mocked(showAppToast).mock.calls.map(([{ title }]) => title)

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
  expect(fetchCurrentTeam).toHaveBeenCalledTimes(2)
  await outcomeOf('send')
  expect(fetchCurrentTeam).toHaveBeenCalledTimes(3)
})

test('a refusal names what was refused, and who can help', async () => {
  answerMember('admin')
  expect(await authorizeTeamAction('transfer')).toBe(false)
  answerMember('member')
  expect(await authorizeTeamAction('settings')).toBe(false)
  expect(await explainTeamDenial('file-write')).toBe(true)
  expect(shownTexts()).toEqual([
    'Your role does not allow you to transfer ownership. Only the team owner can do this. Contact the team owner.',
    'Your role does not allow you to edit team details. Contact the team owner or an administrator.',
    'Your role does not allow you to edit files. Contact the team owner or an administrator.',
  ])
})

test('a team whose token has ended is opened again before the user is refused', async () => {
  answerMember('owner', 'active', 401)
  vi.mocked(switchTeam).mockResolvedValueOnce({ code: 401, message: '', data: null })
  expect(await refusalInSpace('edit')).toMatchObject({ kind: 'login' })

  vi.mocked(switchTeam).mockImplementationOnce(async () => {
    answerMember('owner')
    return { code: 200, message: '', data: { team_token: 'new', token_type: 'team' } }
  })
  const { revision } = teamSession
  expect(await refusalInSpace('edit')).toBeUndefined()
  expect(teamSession).toMatchObject({ token: 'new', revision })
})

test('nobody is told in one space of a refusal in another', async () => {
  const context = captureWorkspaceContext()
  vi.mocked(fetchCurrentTeam).mockImplementation(async () => {
    Object.assign(teamSession, { teamId: 't2', revision: teamSession.revision + 1 })
    return { code: 403, message: '', data: null }
  })
  expect(await authorizeTeamAction('send')).toBe(false)
  expect(await explainTeamDenial('send')).toBe(true)
  reportTeamAccessError(new WorkspaceAccessError('forbidden', '', context))
  expect(showAppToast).not.toHaveBeenCalled()

  resetTeamSession()
  expect(await explainTeamDenial('send')).toBe(false)
})
