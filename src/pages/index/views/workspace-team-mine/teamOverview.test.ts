/*
 * Feeds raw answers to readTeamOverview and checks the rights and the member count that it
 * derives.
 */
import { expect, test } from 'vitest'
import { readTeamOverview } from './teamOverview'

// A list of permissions outweighs the role, even when empty: the owner with [] may do nothing.
test.each([
  ['an owner', { current_member: { role: 'owner' } }, true, true],
  ['a guest', { current_member: { role: 'guest' } }, false, false],
  ['an owner without rights', { role: 'owner', permissions: [] }, false, false],
  ['a member with one', { permissions: ['team.members.manage'] }, false, true],
])('%s may invite and manage members only with the right to', (_, data, canInvite, canManage) => {
  expect(readTeamOverview(data)).toMatchObject({ canInvite, canManageMembers: canManage })
})

// member_count goes before active_member_count, hence 6 and not 4. The text '6' and the number -1
// both end as null.
test.each([
  [{ member_count: 6, active_member_count: 4 }, 6],
  [{ team: { active_member_count: 4 } }, 4],
  [{ member_count: '6' }, null],
  [{ member_count: -1 }, null],
])('%j counts %j members', (data, members) => {
  expect(readTeamOverview(data)?.members).toBe(members)
})
