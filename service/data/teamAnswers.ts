/*
 * Turns stored teams and members into the answers of the API, and tells what a member may manage.
 * What a team itself calls or shows of somebody goes before what their account has. Counts and
 * permissions regard active members only, though disabled ones are still described.
 */
import type { Visit } from '../hosts.ts'
import type { World } from '../world.ts'
import { accounts } from './accounts.ts'
import { pictureAddress } from './objectAddresses.ts'
import { isManager, membersOf, teamsOf, type Member, type Membership } from './teams.ts'

/** A team as the API tells somebody of it. */
export function teamRecord(world: World, { team, member }: Membership) {
  // Teams that were never entered count as 0, so of 0, 500 and 900 only the last is marked.
  // Without any team the maximum is -Infinity, which marks none.
  const lastEntered = Math.max(...teamsOf(world, member.account).map((one) => one.member.enteredAt))
  return {
    public_id: team.publicId,
    organization_id: team.publicId,
    organization_id_changeable: !team.isPublicIdFinal,
    name: team.name,
    logo_url: team.logo,
    current_user_role: member.role,
    status: member.status,
    active_member_count: membersOf(world, team.id).filter(isActive).length,
    is_last_used: member.enteredAt > 0 && member.enteredAt === lastEntered,
  }
}

/** A member as the API tells the others. The account's id serves as theirs: people know it. */
export function memberRecord(
  { world, addressOf }: Pick<Visit, 'world' | 'addressOf'>,
  member: Member,
) {
  const avatar = member.avatar || accounts(world).get(member.account)?.avatar || ''
  return {
    public_id: member.account,
    user_id: member.account,
    display_name: nameOf(world, member),
    avatar_url: pictureAddress({ addressOf }, avatar),
    role: member.role,
    status: member.status,
  }
}

export function nameOf(world: World, { nickname, account }: Member) {
  // An empty nickname falls through too, which ?? would not allow.
  return nickname || accounts(world).get(account)?.nickname || ''
}

export function permissionsOf(member: Member) {
  // isManager looks at the role alone: a disabled admin would pass it.
  const isAllowed = isActive(member) && isManager(member)
  return isAllowed ? ['team.members.manage', 'team.invites.manage', 'team.settings.manage'] : []
}

function isActive({ status }: Member) {
  return status === 'active'
}
