/*
 * Runs the members controller against a team that is entered once, with a state of its own instead
 * of a page. The local state is fresh before each test, but what a test changes in the team stays:
 * zoe is enabled again wherever a later test needs her active, and the test that removes her comes
 * last.
 */
import { beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { reactive } from 'vue'
import { currentLocale } from '@/common/i18n'
import { requestMemberAction } from '@/common/team/teamApi'
import type { TeamMember } from '@/common/team/teamMembers'
import { selectSpace } from '@/common/team/teamSpaces'
import { userInfo } from '@/store/userInfo'
import { teamSession } from '@/store/workspaceSession'
import { loseAnswer } from '@/testing/loseAnswer'
import { enterOwnTeam } from '@/testing/ownTeam'
import {
  createTeamMembersController,
  freshTeamMembers,
  type MemberActionRequest,
} from './membersController'
import { selectTeamMembersTexts } from './membersTexts'

const state = reactive(freshTeamMembers())
let isOnline = true
/**
 * The controller asks these functions anew whenever it needs them, so a test goes offline by
 * setting the variable.
 */
const { load, receivers, submit, reset } = createTeamMembersController(
  state,
  () => isOnline,
  () => userInfo.user_id,
)

beforeAll(() => enterOwnTeam('Members'))

beforeEach(async () => {
  isOnline = true
  reset()
  await load()
})

/**
 * Searches the list as it is now. A load replaces the members, so one that was kept from before
 * still has its old role and status.
 */
function named(name: string): TeamMember {
  const member = state.members.find((one) => one.name === name)
  if (!member) throw new Error(`${name} is not in the list`)
  return member
}
const zoe = () => named('zoe')
const disable: MemberActionRequest = { action: 'status', status: 'disabled' }
const enable: MemberActionRequest = { action: 'status', status: 'active' }

test('a change whose answer is lost is done once, and shown', async () => {
  // With the answer gone, the controller reads the list again: a status that is already the wanted
  // one counts as code 200.
  loseAnswer('PUT', `members/${zoe().publicId}/status`)
  expect(await submit(zoe(), disable)).toBe(true)
  expect(zoe().status).toBe('disabled')
  loseAnswer('PUT', `members/${zoe().publicId}/status`)
  expect(await submit(zoe(), enable)).toBe(true)
  loseAnswer('PUT', `members/${zoe().publicId}/role`)
  expect(await submit(zoe(), { action: 'role', role: 'admin' })).toBe(true)
  expect(zoe()).toMatchObject({ role: 'admin', status: 'active' })
})

test('nobody is changed whom somebody else has changed meanwhile, and the list shows that', async () => {
  // Kept as what the user has seen: active, while the service soon says disabled.
  const before = zoe()
  const change = { status: 'disabled' }
  await requestMemberAction(teamSession.token, before.publicId, 'status', change)
  await expect(submit(before, disable)).rejects.toThrow('failed')
  // A refused submit starts a reload but rejects without waiting for it, so the list catches up a
  // little later.
  await vi.waitUntil(() => zoe().status === 'disabled')
  expect(await submit(zoe(), enable)).toBe(true)
  const { gone } = selectTeamMembersTexts(currentLocale())
  // No page has this id, so the search ends after the last one without a member, and the error
  // carries the words for that.
  await expect(submit({ ...before, publicId: 'nobody' }, disable)).rejects.toMatchObject({
    detail: gone,
  })
})

test('a confirmed change is sent though the page closes, but not from another space', async () => {
  const { teamId } = teamSession
  const sent = submit(zoe(), disable)
  // Makes the running submit outdated: it resolves with false even though the change is carried
  // out.
  reset()
  expect(await sent).toBe(false)
  await load()
  expect(zoe().status).toBe('disabled')

  const late = submit(zoe(), enable)
  await selectSpace('')
  // Leaving the space may end in false or in a rejection. Turned into a string, a rejection passes
  // too; only true would mean that it was done and shown.
  expect(await late.catch(String)).not.toBe(true)
  await selectSpace(teamId)
  // An outdated submit does not clear the busy flag, and no new load starts while that is set.
  reset()
  await load()
  expect(zoe().status).toBe('disabled')
  expect(await submit(zoe(), enable)).toBe(true)
})

test('what fails to load says why, and does not look like an empty team', async () => {
  isOnline = false
  await load()
  // The context is null here, which tells a failed load from a team that has nobody in it.
  expect(state).toMatchObject({ error: 'offline', members: [], context: null, loading: false })
  isOnline = true
  await load()
  expect(state).toMatchObject({ error: '', more: false, context: { role: 'owner', total: 4 } })
  expect(state.members.map(({ current }) => current)).toEqual([true, false, false, false])
})

test('whoever is removed hands their files to somebody active, and is gone', async () => {
  await submit(named('mina'), disable)
  const possible = await receivers(zoe().publicId)
  // Of four members, mina is disabled and zoe is the one to go, which leaves two.
  expect(possible.map(({ name }) => name)).toEqual(['138****0004', '138****0010'])

  const removal = (receiverId = '') => ({ action: 'remove', receiverId }) as const
  // The receivers are read again before anything is sent, and mina is not among them.
  await expect(submit(zoe(), removal(named('mina').publicId))).rejects.toThrow('failed')
  loseAnswer('POST', `members/${zoe().publicId}/remove`)
  // Here a member who is missing from the list proves success, and the total falls from 4 to 3.
  expect(await submit(zoe(), removal(possible[0]?.publicId))).toBe(true)
  expect(state).toMatchObject({ context: { total: 3 }, members: { length: 3 } })
})
