/*
 * Runs the real `teamSpaces` code against a mocked team service and checks where the user ends up:
 * the boot status, the team in the session, and the kind of each refusal. `beforeEach` signs in
 * one account with teams "a" and "b" and a settled boot, and the tests then bend that shared state
 * to their case. Where timing matters, a test keeps a service answer open, acts in between, and
 * lets the answer arrive late through `arrive`.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { isConnected } from '@/platform/plugins/ts-networkInfo'
import { recordingStatus } from '@/store/recording/recordingState'
import { userInfo } from '@/store/userInfo'
import {
  effectiveAuthToken,
  isTeamTokenSpent,
  isWorkspaceReady,
  loadWorkspaceChoice,
  noteRefusal,
  postponeWorkspaceBoot,
  saveWorkspaceChoice,
  teamSession,
  workspaceBoot,
  writeLoginToken,
} from '@/store/workspaceSession'
import { hostFor } from '../hosts'
import type { ApiResponse } from '../request'
import { fetchTeams, requestNewTeam, requestTeamJoinLink, switchTeam } from './teamApi'
import { createTeamInviteLink } from './teamInvite'
import {
  chooseFirstSpace,
  createTeam,
  defaultToPersonal,
  loadTeams,
  resetTeamSpaces,
  selectSpace,
  teamSpaces,
} from './teamSpaces'

vi.mock('./teamApi')
vi.mock('@/platform/plugins/ts-networkInfo', { spy: true })

const answer = (data: unknown, code = 200): ApiResponse => ({ code, message: '', data })
const noAnswer = answer(null, -1)
/**
 * Without a `status` the team counts as open, which is why the tests can enter "a" and "b"; `more`
 * comes last, so it can override any field.
 */
const team = (id: string, more: object = {}) => ({
  public_id: id,
  name: id,
  role: 'owner',
  ...more,
})
const server = hostFor('api')

/**
 * Not set back between tests, so that no two passes share a token: a renewed token always differs
 * from the refused one.
 */
let passes = 0
beforeEach(() => {
  // Has to come first, as it also drops the default answers, which the lines below set up again.
  vi.resetAllMocks()
  vi.mocked(isConnected).mockReturnValue(true)
  vi.mocked(switchTeam).mockImplementation(async (_, id) =>
    answer({ team_token: `pass ${++passes}`, token_type: 'team', team: team(id) }),
  )
  recordingStatus.value = 'idle'
  writeLoginToken('login')
  Object.assign(userInfo, { isLogin: true, user_id: 'u1' })
  resetTeamSpaces()
  // Account and token match the login above; `defaultToPersonal` does nothing for a boot that
  // belongs to another login.
  Object.assign(workspaceBoot, { account: 'u1', token: 'login', mode: 'choose', status: 'ready' })
  listTeams(team('a'), team('b'))
})

function listTeams(...list: object[]) {
  vi.mocked(fetchTeams).mockResolvedValue(answer({ list }))
}

/**
 * An error that has no `kind` comes out as undefined, so it can't pass for an expected refusal.
 */
const kindOf = (work: Promise<unknown>) =>
  work.then(
    () => 'done',
    ({ kind }) => kind,
  )

// "gone" is missing from the list and "closed" is in it but disabled; both lead to the choice.
// After a fresh login even a usable saved team, "b", is not entered unasked.
test.each([
  ['restore', '', 'ready', ''],
  ['restore', 'b', 'ready', 'b'],
  ['restore', 'gone', 'choose', ''],
  ['restore', 'closed', 'choose', ''],
  ['choose', 'b', 'choose', ''],
] as const)('a start that has to %s, after "%s": %s, in "%s"', async (mode, saved, status, id) => {
  listTeams(team('a'), team('b'), team('closed', { status: 'disabled' }))
  // The status must leave "ready", at which `settleFirstSpace` would return before looking at any
  // team.
  Object.assign(workspaceBoot, { mode, status: 'loading' })
  saveWorkspaceChoice('u1', server, saved)
  await chooseFirstSpace()
  expect([workspaceBoot.status, teamSession.teamId]).toEqual([status, id])
})

test('whoever belongs to no open team is not asked where to work', async () => {
  listTeams(team('closed', { status: 'left' }))
  Object.assign(workspaceBoot, { status: 'loading' })
  await chooseFirstSpace()
  expect(workspaceBoot.status).toBe('ready')
})

test('without a network, a start knows the personal space at once and offers it in place of a team', async () => {
  vi.mocked(isConnected).mockReturnValue(false)
  const begin = () => {
    Object.assign(workspaceBoot, { mode: 'restore', status: 'loading' })
    return chooseFirstSpace()
  }
  saveWorkspaceChoice('u1', server, 'b')
  await begin()
  expect([workspaceBoot.status, teamSpaces.error]).toEqual(['failed', 'offline'])
  await selectSpace('')
  expect(workspaceBoot.status).toBe('ready')

  // Not awaited on purpose: the saved personal space is settled before the first wait, so the
  // status is right as soon as the call returns.
  const started = begin()
  expect(workspaceBoot.status).toBe('ready')
  await started
  expect(fetchTeams).not.toHaveBeenCalled()
})

test('back online, the teams load and the last one is entered', async () => {
  vi.mocked(isConnected).mockReturnValue(false)
  Object.assign(workspaceBoot, { mode: 'restore', status: 'loading' })
  saveWorkspaceChoice('u1', server, 'b')
  await chooseFirstSpace()
  vi.mocked(isConnected).mockReturnValue(true)
  // The service need not describe the team again.
  vi.mocked(switchTeam).mockResolvedValue(answer({ team_token: 'pass', token_type: 'team' }))
  // The failed start cleared `runningStart` and `runningLoad`, so this call asks anew. The pass
  // names no team, and `enter` falls back on "b" from the list.
  await chooseFirstSpace()
  expect([workspaceBoot.status, teamSession.teamId, teamSpaces.error]).toEqual(['ready', 'b', ''])
})

test('who records while their last team is being entered stays in the personal space until the end', async () => {
  let arrive: (late: ApiResponse) => void = () => {}
  vi.mocked(switchTeam).mockReturnValueOnce(new Promise((resolve) => (arrive = resolve)))
  Object.assign(workspaceBoot, { mode: 'restore', status: 'loading' })
  saveWorkspaceChoice('u1', server, 'b')
  const start = chooseFirstSpace()
  // The team is asked for only after the list has loaded, so the recording must not begin before
  // this call is seen.
  await vi.waitFor(() => expect(switchTeam).toHaveBeenCalled())

  recordingStatus.value = 'recording'
  // Moves the status away from "loading", so `isWanted` in `restoreSpace` turns false and the late
  // pass is dropped without an error.
  postponeWorkspaceBoot('u1')
  expect(isWorkspaceReady()).toBe(true)
  arrive(answer({ team_token: 'late', token_type: 'team', team: team('b') }))
  await start
  expect(teamSession.teamId).toBe('')
  expect(await kindOf(selectSpace('a'))).toBe('recording')

  // With the recording over, `isSpaceDue` holds and the start runs again, this time with the
  // default answer for "b".
  recordingStatus.value = 'idle'
  await chooseFirstSpace()
  expect([workspaceBoot.status, teamSession.teamId]).toEqual(['ready', 'b'])
})

test('the personal space does not wait for a team that is being entered', async () => {
  await loadTeams()
  let arrive: (late: ApiResponse) => void = () => {}
  vi.mocked(switchTeam).mockReturnValue(new Promise((resolve) => (arrive = resolve)))
  const entry = kindOf(selectSpace('b'))
  // A second team has to wait its turn, but the personal space skips that check and cancels the
  // entry, which then ends as "stale".
  expect(await kindOf(selectSpace('a'))).toBe('busy')
  await selectSpace('')
  expect(teamSpaces.busy).toBe(false)
  arrive(answer({ team_token: 'late', token_type: 'team', team: team('b') }))
  expect(await entry).toBe('stale')
  expect([teamSession.teamId, loadWorkspaceChoice('u1', server)]).toEqual(['', ''])
})

test('who is disabled in a team hears that, if the service still says so', async () => {
  listTeams(team('a', { status: 'disabled' }))
  await loadTeams()
  // Only the first try is refused. The second gets a pass and succeeds although the list still
  // says disabled, since the list may be old.
  vi.mocked(switchTeam).mockResolvedValueOnce(answer(null, 403))
  expect(await kindOf(selectSpace('a'))).toBe('disabled')
  expect(await kindOf(selectSpace('a'))).toBe('done')
})

test('leaving the first choice open settles the personal space', () => {
  // In "restore" mode an open choice means that the last team was not available, so it is not
  // settled for the user.
  Object.assign(workspaceBoot, { mode: 'restore', status: 'choose' })
  defaultToPersonal()
  expect(workspaceBoot.status).toBe('choose')
  workspaceBoot.mode = 'choose'
  defaultToPersonal()
  expect(workspaceBoot.status).toBe('ready')
})

test('a refused team token is replaced by entering again, and under a recording by itself', async () => {
  await loadTeams()
  await selectSpace('a')
  const { revision } = teamSession
  recordingStatus.value = 'recording'
  expect(await kindOf(selectSpace('b'))).toBe('recording')
  // The current team is refused as well while its token still works; only a spent one may be
  // renewed under a recording.
  expect(await kindOf(selectSpace('a'))).toBe('recording')

  const refused = effectiveAuthToken()
  noteRefusal(401, `Bearer ${refused}`)
  expect(isTeamTokenSpent()).toBe(true)
  await selectSpace('a')
  expect(isTeamTokenSpent()).toBe(false)
  expect(effectiveAuthToken()).not.toBe(refused)
  // The revision stays, as the recording belongs to the space as it was entered. Once idle, the
  // same call enters the team afresh and the revision rises by one.
  expect(teamSession.revision).toBe(revision)

  recordingStatus.value = 'idle'
  teamSession.expiresAt = '2020-01-01T00:00:00Z'
  await selectSpace('a')
  expect(teamSession.revision).toBe(revision + 1)
})

test('a team whose making got no clear answer is found, and never made twice', async () => {
  listTeams(team('old', { name: 'Owls' }))
  vi.mocked(requestNewTeam).mockResolvedValue(noAnswer)
  expect(await kindOf(createTeam(' Owls ', ''))).toBe('failed')

  // Both teams are called "Owls", so the name alone can't decide: "new" is taken because it was
  // not there before the first try.
  listTeams(team('old', { name: 'Owls' }), team('new', { name: 'Owls' }))
  expect((await createTeam('Owls', '')).id).toBe('new')
  expect(requestNewTeam).toHaveBeenCalledTimes(1)
  expect(teamSession.teamId).toBe('new')
})

test('a new team that could not be entered is entered by the next try', async () => {
  vi.mocked(requestNewTeam).mockResolvedValue(answer({ team: team('new') }))
  vi.mocked(switchTeam).mockResolvedValueOnce(noAnswer)
  // 31 characters are one over the limit, and no request is sent: the single call counted below
  // belongs to the second try.
  expect(await kindOf(createTeam('x'.repeat(31), ''))).toBe('name')
  expect(await kindOf(createTeam('new', ''))).toBe('createdSwitchFailed')
  expect(await kindOf(createTeam('new', ''))).toBe('done')
  expect(requestNewTeam).toHaveBeenCalledTimes(1)
  expect(teamSession.teamId).toBe('new')
})

test('all pages of a long list count, each team once', async () => {
  const page = Array.from({ length: 100 }, (_, at) => team(`t${at}`))
  vi.mocked(fetchTeams)
    .mockResolvedValueOnce(answer(page))
    .mockResolvedValueOnce(answer([team('t3', { name: 'renamed', is_last_used: true })]))
  await loadTeams()
  expect(teamSpaces.teams).toHaveLength(100)
  expect(teamSpaces.teams[0]).toMatchObject({ id: 't3', name: 'renamed' })

  // An answer of unknown shape is a failure, not an empty list, and the 100 teams loaded before
  // stay.
  vi.mocked(fetchTeams).mockResolvedValue(answer({ unknown: [] }))
  await loadTeams()
  expect([teamSpaces.error, teamSpaces.teams.length]).toEqual(['failed', 100])
})

test('an invitation is a link with a day on which it ends', async () => {
  await loadTeams()
  await selectSpace('a')
  // Built from local time, with 2 for March, so the expected text holds in any time zone.
  const expires_at = new Date(2026, 2, 5, 9, 7).toISOString()
  vi.mocked(requestTeamJoinLink).mockResolvedValue(answer({ token: 'a/b', expires_at }))
  const { url, expiresAt } = await createTeamInviteLink(false)
  // The slash in the token must be encoded, or it would split the path.
  expect(url).toMatch(/[^/]\/j\/a%2Fb$/)
  expect(expiresAt).toBe('2026/03/05 09:07')

  vi.mocked(requestTeamJoinLink).mockResolvedValue(answer(null, 401))
  expect(await kindOf(createTeamInviteLink(false))).toBe('login')
  vi.mocked(requestTeamJoinLink).mockResolvedValue(answer({ token: 'a', expires_at: 'soon' }))
  expect(await kindOf(createTeamInviteLink(false))).toBe('failed')
})

test('an invitation that is about to end is not given out once more', async () => {
  await loadTeams()
  await selectSpace('a')
  let arrive: (late: ApiResponse) => void = () => {}
  const expires_at = '2030-01-01T00:00:00Z'
  vi.mocked(requestTeamJoinLink)
    .mockReturnValueOnce(new Promise((resolve) => (arrive = resolve)))
    .mockResolvedValue(answer({ token: 'new', expires_at }))
  const renewed = createTeamInviteLink(true)
  const asked = createTeamInviteLink(false)
  await Promise.resolve()
  // Counted while the renewal is still open: the second call waits for its link instead of asking
  // for one itself.
  expect(requestTeamJoinLink).toHaveBeenCalledOnce()
  arrive(answer({ token: 'new', expires_at }))
  expect((await asked).url).toBe((await renewed).url)
})
