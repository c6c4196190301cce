import { expect, test } from 'vitest'
import { openBareWorld } from '../testing/world.ts'
import { joinLinkOf, letsIn } from './joinLinks.ts'
import { createTeam, putMember } from './teams.ts'

test('nobody who was removed before an update comes back by a link from before it', async () => {
  const world = await openBareWorld()
  const owner = createTeam(world, '1', { name: 'Design', logo: '' })
  const { team } = owner
  const gone = { team, member: putMember(world, team.id, '2', 'member', 'removed') }

  const { createdAt: _, ...old } = joinLinkOf(world, owner)
  world.state.rows('joinLinks').put(old)
  expect(letsIn(world, old.id, gone)).toBe(false)
  expect(letsIn(world, joinLinkOf(world, owner).id, gone)).toBe(true)
})
