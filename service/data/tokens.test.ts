import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { Refusal } from '../refusals.ts'
import { openBareWorld } from '../testing/world.ts'
import type { World } from '../world.ts'
import { accountOfOwner, type Account } from './accounts.ts'
import { createTeam, members, type Membership, type MemberStatus } from './teams.ts'
import { makeLoginToken, makeTeamToken, readAsker, renewToken } from './tokens.ts'

const day = 24 * 60 * 60 * 1000

let world: World
let account: Account
let login: string
let membership: Membership
let team: string

beforeEach(async () => {
  vi.useFakeTimers({ toFake: ['Date'] })
  world = await openBareWorld()
  account = accountOfOwner(world, 'phone', '13812345678')
  login = `Bearer ${makeLoginToken(world, account).token}`
  membership = createTeam(world, account.id, { name: 'Design', logo: '' })
  team = `Bearer ${makeTeamToken(world, account, membership.team).token}`
})
afterEach(() => void vi.useRealTimers())

/** The space, or the code of the refusal. */
function spaceFor(authorization: string, path: string, method = 'GET') {
  const asker = readAsker(world, authorization, { method, path })
  return asker instanceof Refusal ? asker.code : asker.space
}

test.each([
  ['/api/audio-list', true],
  ['/api/folders/fld_1/files', true],
  ['/api/team/members', true],
  ['/api/share/transcript/1', true],
  ['/api/upload-v2', true],
  ['/api/tos/post-form-data', true],
  ['/api/network-download/resolve', true],
  ['/api/voice-input/transcribe', true],
  ['/agent/tasks', true],
  ['/api/audio-list2', false],
  ['/api/Team', false],
  ['/api/teams/team_1/switch', false],
  ['/api/userinfo', false],
  ['/api/notes/1', false],
  ['/api/recording-sessions', false],
])('%s knows team spaces: %s', (path, knowsTeams) => {
  expect(spaceFor(login, path)).toBe(account.id)
  expect(spaceFor(team, path)).toBe(knowsTeams ? membership.team.id : 401)
})

test('a token ends after thirty days, counted from its last renewal', () => {
  vi.setSystemTime(Date.now() + 29 * day)
  renewToken(world, login)
  vi.setSystemTime(Date.now() + 29 * day)
  expect(spaceFor(login, '/api/userinfo')).toBe(account.id)
  expect(spaceFor(team, '/api/team')).toBe(401)
  vi.setSystemTime(Date.now() + day)
  expect(spaceFor(login, '/api/userinfo')).toBe(401)
})

test('a clock that was years ahead for a moment has signed nobody out for good', () => {
  const now = Date.now()
  vi.setSystemTime(now + 5 * 365 * day)
  expect(spaceFor(login, '/api/userinfo')).toBe(401)
  makeLoginToken(world, account)
  vi.setSystemTime(now)
  expect(spaceFor(login, '/api/userinfo')).toBe(account.id)
})

test.each(['', 'Bearer ', 'Bearer x', 'Basic x'])('"%s" is nobody', (authorization) => {
  expect(spaceFor(authorization, '/api/userinfo')).toBe(401)
})

test.each<[MemberStatus, string, string, boolean]>([
  ['active', 'PATCH', '/api/team', true],
  ['disabled', 'GET', '/api/team', true],
  ['disabled', 'PATCH', '/api/team', false],
  ['disabled', 'GET', '/api/audio-list', false],
  ['removed', 'GET', '/api/team', false],
  ['left', 'GET', '/api/audio-list', false],
])('the token of a member who is %s: %s %s', (status, method, path, isLetIn) => {
  members(world).put({ ...membership.member, status })
  expect(spaceFor(team, path, method)).toBe(isLetIn ? membership.team.id : 403)
})
