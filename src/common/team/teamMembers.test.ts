/*
 * Checks how answers about team members are read and what an owner or admin may do with each
 * member. The readers get raw answers, with missing fields, odd types and unknown words, and
 * either fall back to a harmless value or throw a `SpaceError`, whose kind is matched here as the
 * message. The rules are then tried for each pair of roles.
 */
import { expect, test } from 'vitest'
import {
  memberActionRules,
  parseTeamMemberContext,
  parseTeamMemberPage,
  type MemberAction,
  type TeamMember,
} from './teamMembers'

const owner = { public_id: 'm1', role: 'owner', status: 'active' }

// In the first row the trimmed `user_id` serves as the ID and the member's own role beats the
// team's. The second has no `team`, so the role is read from the answer itself. Neither lists
// permissions, which counts as having them.
test.each([
  [
    { current_member: { user_id: ' u1 ', role: 'admin' }, team: { current_user_role: 'owner' } },
    'admin',
  ],
  [{ current_member: { public_id: 'm1' }, current_user_role: 'owner' }, 'owner'],
])('%j manages members as %s', (data, role) => {
  expect(parseTeamMemberContext(data)).toMatchObject({ role, canInvite: true, total: 0 })
})

// An empty list of permissions grants nothing, unlike a missing one.
test.each([
  ['nobody', null],
  ['a number for an id', { current_member: { public_id: 7, role: 'owner' } }],
  ['a member', { current_member: { ...owner, role: 'member' } }],
  ['a disabled owner', { current_member: { ...owner, status: 'disabled' } }],
  ['an owner without the right', { current_member: owner, permissions: [] }],
])('%s manages no members', (_, data) => {
  expect(() => parseTeamMemberContext(data)).toThrow('forbidden')
})

test('who may manage members need not be allowed to invite any', () => {
  const permissions = ['team.members.manage']
  const data = { current_member: owner, permissions, member_count: '12' }
  expect(parseTeamMemberContext(data)).toMatchObject({ canInvite: false, total: 12 })
  const uncounted = { current_member: owner, team: { active_member_count: 3.7 } }
  // A count is cut to a whole number, not rounded: 3.7 gives 3.
  expect(parseTeamMemberContext(uncounted).total).toBe(3)
})

test('a page of members has those who are there', () => {
  const list = [
    { public_id: 'm1', display_name: ' ', name: 'Lena', role: 'owner', status: 'active' },
    { public_id: 'm2', user_id: 'u2', email: 'mei@example.com', role: 'boss', status: 'new' },
    { public_id: 'm3', status: 'left' },
  ]
  // Without `total_page` a full page promises another. The three records fill a page of 3,
  // although the one who left is dropped and two members remain. The first is the user by member
  // ID, the second by account 'u2'.
  const page = parseTeamMemberPage({ list, pagination: { total: '3' } }, 'm1', 1, 3, 'u2')
  expect(page).toMatchObject({ more: true, total: 3 })
  expect(
    page.members.map(({ name, role, status, current }) => [name, role, status, current]),
  ).toEqual([
    ['Lena', 'owner', 'active', true],
    ['mei@example.com', 'guest', 'pending', true],
  ])
  expect(parseTeamMemberPage(list, '', 1, 50, '')).toMatchObject({ more: false, total: null })
  const last = { list, pagination: { total_page: 2 } }
  // A number of pages decides over the length: page 2 of 2 is the last, though it is full.
  expect(parseTeamMemberPage(last, '', 2, 3, '').more).toBe(false)
})

test('a page that names somebody without an id is no page', () => {
  // Such a record fails the whole page instead of being skipped.
  expect(() => parseTeamMemberPage({ list: [{ name: 'Mei' }] }, '', 1, 50, '')).toThrow('failed')
  expect(() => parseTeamMemberPage({}, '', 1, 50, '')).toThrow('failed')
})

const actions: MemberAction[] = ['role', 'status', 'remove']

// The member is disabled here, which takes no action away; only 'pending' does.
test.each([
  ['owner', 'owner', []],
  ['owner', 'admin', actions],
  ['owner', 'member', actions],
  ['owner', 'guest', []],
  ['admin', 'owner', []],
  ['admin', 'admin', []],
  ['admin', 'member', ['status', 'remove']],
  ['admin', 'guest', []],
] as const)('an %s may do with an %s: %j', (role, other, allowed) => {
  const context = { currentId: 'm1', role, canInvite: true, total: 2 }
  const member: TeamMember = {
    publicId: 'm2',
    name: 'Mei',
    avatar: '',
    role: other,
    status: 'disabled',
    current: false,
  }
  const allowedFor = (one: TeamMember) =>
    actions.filter((action) => memberActionRules(context, one, action))
  expect(allowedFor(member)).toEqual(allowed)
  expect(allowedFor({ ...member, status: 'pending' })).toEqual([])
  // Nobody acts on themselves, whether known by the ID or by the `current` mark.
  expect(allowedFor({ ...member, publicId: 'm1' })).toEqual([])
  expect(allowedFor({ ...member, current: true })).toEqual([])
})
