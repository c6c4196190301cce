import { randomBytes } from 'node:crypto'
import { table, type World } from '../world.ts'
import { onSpaceEnd } from './spaces.ts'
import { isManager, membershipOf, type Membership } from './teams.ts'

/** Lets everybody who has it into a team. */
export interface JoinLink {
  /** The token in its address. */
  id: string
  team: string
  /** The account that invites. */
  inviter: string
  expiresAt: number
}

const joinLinks = table<JoinLink>('joinLinks')
const lifetime = 30 * 24 * 60 * 60 * 1000

/** The link that somebody already has for the team, or a new one. */
export function joinLinkOf(world: World, { team, member }: Membership): JoinLink {
  const known = joinLinks(world)
    .all()
    .find((link) => link.team === team.id && link.inviter === member.account && isFresh(link))
  if (known) return known
  const id = randomBytes(16).toString('base64url')
  const link = { id, team: team.id, inviter: member.account, expiresAt: Date.now() + lifetime }
  joinLinks(world).put(link)
  return link
}

/** From now on no link lets anybody into the team, whoever made it. */
export function endJoinLinks(world: World, team: string) {
  joinLinks(world).removeWhere((link) => link.team === team || !isFresh(link))
}

onSpaceEnd(endJoinLinks)

/** Who invites to which team; undefined once the link ended, or its maker may invite no more. */
export function inviterOf(world: World, token: string): Membership | undefined {
  const link = joinLinks(world).get(token)
  const inviter = link && isFresh(link) && membershipOf(world, link.team, link.inviter)
  return inviter && inviter.member.status === 'active' && isManager(inviter.member)
    ? inviter
    : undefined
}

function isFresh({ expiresAt }: JoinLink) {
  return expiresAt > Date.now()
}
