/*
 * Checks that removing a member hands over their recordings in that team only.
 */
import { expect, test } from 'vitest'
import { openBareWorld } from '../testing/world.ts'
import { newRecord, records, recordsOf } from './records.ts'
import { createTeam, membersOf, putMember, removeMember } from './teams.ts'

test('a removed member leaves the recordings of the team to another one, and keeps their own', async () => {
  const world = await openBareWorld()
  const { team, member: owner } = createTeam(world, '1', { name: 'Design', logo: '' })
  const member = putMember(world, team.id, '2', 'member', 'active')
  const recording = { manager: '2', sound: 'app/original/1.m4a' }
  records(world).put(newRecord({ ...recording, id: 'aud_1', space: team.id }))
  // A personal space has the id of its account, so only the space tells this recording from the
  // first.
  records(world).put(newRecord({ ...recording, id: 'aud_2', space: '2' }))

  removeMember(world, member, owner)
  // The removed member's row stays in the table; membersOf leaves it out by its status.
  expect(membersOf(world, team.id)).toEqual([owner])
  expect(recordsOf(world, team.id)).toMatchObject([{ id: 'aud_1', manager: '1' }])
  expect(recordsOf(world, '2')).toMatchObject([{ id: 'aud_2', manager: '2' }])
})
