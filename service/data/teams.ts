import { randomInt, randomUUID } from 'node:crypto'
import { refuse } from '../refusals.ts'
import { table, type World } from '../world.ts'
import { onAccountEnd } from './accounts.ts'
import { records, recordsOf } from './records.ts'
import { endSpace } from './spaces.ts'

export interface Team {
  /** Never shown and never changed: members, tokens and records hang on it. */
  id: string
  /** The team ID that people see, type and have in their links. The owner may change it once. */
  publicId: string
  isPublicIdFinal: boolean
  name: string
  /** The key of an uploaded picture, or "". */
  logo: string
  createdAt: number
}

export type Role = 'owner' | 'admin' | 'member' | 'guest'

/** Pending are those who were invited by name and haven't come yet. */
export type MemberStatus = 'active' | 'disabled' | 'pending' | 'removed' | 'left'

export interface Member {
  /** Made of the two ids that follow. */
  id: string
  team: string
  account: string
  role: Role
  status: MemberStatus
  /** What only this team calls them, or "". */
  nickname: string
  /** The key of the picture that only this team shows of them, or "". */
  avatar: string
  joinedAt: number
  /** When they last chose the team as their space; 0 for never. */
  enteredAt: number
  /** When somebody else removed them. */
  removedAt?: number
}

/** What somebody is in a team. */
export interface Membership {
  team: Team
  member: Member
}

export const teams = table<Team>('teams')
export const members = table<Member>('members')

/**
 * The team IDs that no team has any more, in small letters. Nobody gets them again: a phone that has
 * been offline may still keep recordings for the team that it knows by such an ID.
 */
const formerPublicIds = table<{ id: string }>('formerTeamIds')

export function createTeam(
  world: World,
  owner: string,
  { name, logo }: Pick<Team, 'name' | 'logo'>,
): Membership {
  const publicId = newPublicId(world)
  const createdAt = Date.now()
  const team = { id: randomUUID(), publicId, isPublicIdFinal: false, name, logo, createdAt }
  teams(world).put(team)
  return { team, member: putMember(world, team.id, owner, 'owner', 'active') }
}

/** Somebody comes into a team, or comes back. */
export function putMember(
  world: World,
  team: string,
  account: string,
  role: Role,
  status: MemberStatus,
): Member {
  const id = memberId(team, account)
  const { nickname, avatar, enteredAt } = members(world).get(id) ?? newcomer
  const joinedAt = Date.now()
  const member = { id, team, account, role, status, nickname, avatar, joinedAt, enteredAt }
  members(world).put(member)
  return member
}

const newcomer = { nickname: '', avatar: '', enteredAt: 0 }

/** A team can do this once. */
export function renameTeamId(world: World, team: Team, publicId: string) {
  formerPublicIds(world).put({ id: team.publicId.toLowerCase() })
  teams(world).put({ ...team, publicId, isPublicIdFinal: true })
}

/** The owner stays in the team, as one of those who run it. */
export function giveTeam(world: World, owner: Member, receiver: Member) {
  members(world).put({ ...receiver, role: 'owner' })
  members(world).put({ ...owner, role: 'admin' })
}

/** From now on nobody finds the team. All that it has follows. */
export function endTeam(world: World, { id, publicId }: Team) {
  formerPublicIds(world).put({ id: publicId.toLowerCase() })
  teams(world).remove(id)
  members(world).removeWhere(({ team }) => team === id)
  endSpace(world, id)
}

/** What somebody looked after in a team goes to another member: the team loses nothing with them. */
export function removeMember(world: World, member: Member, receiver: Member) {
  for (const record of recordsOf(world, member.team, member.account)) {
    records(world).put({ ...record, manager: receiver.account })
  }
  members(world).put({ ...member, status: 'removed', removedAt: Date.now() })
}

/** 0 when nobody was removed. */
export function lastRemovalFrom(world: World, team: string) {
  const times = members(world)
    .all()
    .filter((member) => member.team === team && member.status === 'removed')
    .map(({ removedAt = 0 }) => removedAt)
  return Math.max(0, ...times)
}

/** A team outlives its owner as long as anybody is left in it. */
onAccountEnd((world, account) => {
  for (const member of members(world).all()) {
    if (member.account !== account.id) continue
    const team = teams(world).get(member.team)
    const heir = membersOf(world, member.team).find(
      (one) => one.status === 'active' && one.id !== member.id,
    )
    if (heir) removeMember(world, member, heir)
    else if (team) endTeam(world, team)
    if (heir && member.role === 'owner') members(world).put({ ...heir, role: 'owner' })
    members(world).remove(member.id)
  }
})

/** Also finds what somebody was in a team before they went. */
export function membershipOf(
  world: World,
  teamId: string,
  account: string,
): Membership | undefined {
  const team = teams(world).get(teamId)
  const member = members(world).get(memberId(teamId, account))
  return team && member && { team, member }
}

/** One of those whom the team shows. */
export function findMember(world: World, team: string, account: string) {
  return membersOf(world, team).find((member) => member.account === account)
}

function memberId(team: string, account: string) {
  return `${team}/${account}`
}

/** The teams that count somebody among them, the disabled included, in the order of joining. */
export function teamsOf(world: World, account: string): Membership[] {
  return members(world)
    .all()
    .filter((member) => member.account === account && isInside(member))
    .toSorted((one, other) => one.joinedAt - other.joinedAt)
    .flatMap((member) => membershipOf(world, member.team, account) ?? [])
}

/** Everybody whom a team shows: the owner first, then the others by role and the order of joining. */
export function membersOf(world: World, team: string): Member[] {
  return members(world)
    .all()
    .filter((member) => member.team === team && (isInside(member) || member.status === 'pending'))
    .toSorted((one, other) => rank(one) - rank(other) || one.joinedAt - other.joinedAt)
}

function isInside({ status }: Member) {
  return status === 'active' || status === 'disabled'
}

function rank({ role }: Member) {
  return ['owner', 'admin', 'member', 'guest'].indexOf(role)
}

/** Owners and admins run the team. */
export function isManager({ role }: Member) {
  return role === 'owner' || role === 'admin'
}

export function teamByPublicId(world: World, publicId: string) {
  const all = teams(world).all()
  return all.find((team) => team.publicId === publicId)
}

/** Easy to type: whoever gives a team away or ends it has to. */
function newPublicId(world: World): string {
  const publicId = `team${randomInt(10_000_000, 100_000_000)}`
  return isPublicIdTaken(world, publicId) ? newPublicId(world) : publicId
}

/** Whether it can't be told from the ID that another team has or had. */
export function isPublicIdTaken(world: World, publicId: string, asker?: Team) {
  const id = publicId.toLowerCase()
  const isOfOther = (team: Team) => team.id !== asker?.id && team.publicId.toLowerCase() === id
  return formerPublicIds(world).get(id) !== undefined || teams(world).all().some(isOfOther)
}

/** What the disabled hear wherever their team is concerned. */
export const disabledInTeam = refuse(403, [
  '你在该团队中的账号已被禁用',
  '你在該團隊中的帳號已被停用',
  'Your account is disabled in this team',
  'このチームでのアカウントは無効になっています',
])
