/*
 * Checks how loosely typed team records become summaries, roles and picture addresses. The cases
 * pin the order in which a role's possible sources are asked and the values that stand in for
 * missing fields.
 */
import { expect, test } from 'vitest'
import { parseTeamRole, parseTeamSummary, resolveTeamAvatarUrl } from './teamSummary'

const images = 'https://images.example//'

test('a team has an id, and what is missing has a sound value', () => {
  expect(parseTeamSummary({ name: 'No id' }, images)).toBeNull()
  expect(parseTeamSummary({ organization_id: ' o1 ', role: 'boss' }, images)).toEqual({
    id: 'o1',
    name: 'o1',
    avatar: '',
    role: 'member',
    memberCount: 0,
    isLastUsed: false,
    active: true,
  })
  // Both values need work first: the count is the text "12", and the status matches a closed one
  // once its blanks are trimmed.
  const closed = { public_id: 'p1', active_member_count: '12', status: ' dissolved ' }
  expect(parseTeamSummary(closed, images)).toMatchObject({ memberCount: 12, active: false })
})

test.each([
  [{ current_member: { role: 'guest' }, team: { role: 'owner' } }, 'guest'],
  [{ team: { current_user_role: 'admin', role: 'owner' } }, 'admin'],
  [{ role: 'owner' }, 'owner'],
  [null, 'member'],
])('%j: %s', (data, role) => expect(parseTeamRole(data)).toBe(role))

test.each([
  ['', ''],
  ['HTTPS://else.where/7.png', 'HTTPS://else.where/7.png'],
  ['/app/avatar/7.png', 'https://images.example/app/avatar/7.png'],
])('the picture %j is found at %j', (key, url) =>
  expect(resolveTeamAvatarUrl(key, images)).toBe(url),
)
