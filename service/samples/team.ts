import { createTeam, putMember, teamsOf, type MemberStatus, type Role } from '../data/teams.ts'
import { sample } from '../plumbing/samples.ts'
import type { World } from '../world.ts'
import { people } from './people.ts'

/** Beside its owner: somebody of each role, and of each way to be in a team or out of it again. */
const others: [keyof typeof people, Role, MemberStatus][] = [
  ['david', 'admin', 'active'],
  ['anna', 'member', 'active'],
  ['yuki', 'guest', 'active'],
  ['leon', 'member', 'disabled'],
  ['kai', 'member', 'pending'],
  ['mina', 'member', 'removed'],
  ['developer', 'member', 'left'],
]

sample((world) => {
  const name = world.region === 'mainland' ? '产品设计组' : 'Product Design'
  const { team } = createTeam(world, people.lena.id, { name, logo: 'teams/harbour.png' })
  for (const [person, role, status] of others) {
    putMember(world, team.id, people[person].id, role, status)
  }
})

/** Its inner id, for the samples that it holds. */
export function sampleTeam(world: World) {
  return teamsOf(world, people.lena.id)[0]?.team.id ?? ''
}
