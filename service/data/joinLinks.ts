import { randomBytes } from 'node:crypto'
import { table, type World } from '../world.ts'
import { onSpaceEnd } from './spaces.ts'
import { isManager, lastRemovalFrom, membershipOf, type Membership } from './teams.ts'

/** Lets everybody who has it into a team. */
interface JoinLink {
  /** The token in its address. */
  id: string
  team: string
  /** The account that invites. */
  inviter: string
  /** Missing for those that came before anybody noted it. */
  createdAt?: number
  expiresAt: number
}

const joinLinks = table<JoinLink>('joinLinks')
const day = 24 * 60 * 60 * 1000
const lifetime = 30 * day
/** Whoever gets a link has at least this long to follow it. */
const shortestUse = 7 * day

/**
 * The link that somebody already has for the team. It gets a new one beside it in its last days, and
 * once somebody was removed: they may come back by no older one.
 */
export function joinLinkOf(world: World, { team, member }: Membership): JoinLink {
  const removal = lastRemovalFrom(world, team.id)
  const known = joinLinks(world)
    .all()
    .find(
      (link) =>
        link.team === team.id &&
        link.inviter === member.account &&
        link.expiresAt > Date.now() + shortestUse &&
        isSince(removal, link),
    )
  if (known) return known
  const id = randomBytes(16).toString('base64url')
  const createdAt = Date.now()
  const expiresAt = createdAt + lifetime
  const link = { id, team: team.id, inviter: member.account, createdAt, expiresAt }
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

/** Whoever was removed from the team comes back only by a link that was made since. */
export function letsIn(world: World, token: string, { member }: Membership) {
  const link = joinLinks(world).get(token)
  return member.status !== 'removed' || (!!link && isSince(member.removedAt ?? 0, link))
}

function isSince(time: number, { createdAt = 0 }: JoinLink) {
  return createdAt > time
}

function isFresh({ expiresAt }: JoinLink) {
  return expiresAt > Date.now()
}
