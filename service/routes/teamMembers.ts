/*
 * Lists a team's members, lets them edit their own profile, and lets managers change roles,
 * disable people and remove them. The three manager routes first pass through memberBelow, which
 * returns either the member or the refusal to send, and check the order in the body after that.
 * Changes are saved as a copy of the member with the new values.
 */
import { managerApi, teamApi, type TeamAsker } from '../api.ts'
import { isOwnPicture, moveObject } from '../data/objects.ts'
import { memberRecord } from '../data/teamAnswers.ts'
import { findMember, members, membersOf, removeMember, type Member } from '../data/teams.ts'
import { texts } from '../json.ts'
import { pageOf } from '../paging.ts'
import { refuse, Refusal, refusals } from '../refusals.ts'
import type { World } from '../world.ts'

const longestNickname = 50

teamApi.get('/api/team/members', ({ world, addressOf, asker: { team }, query }) => {
  const { status = 'current' } = query
  const list = membersOf(world, team.id)
    .filter((member) => status === 'current' || member.status === status)
    .map((member) => memberRecord({ world, addressOf }, member))
  return pageOf(list, query)
})

/** What only this team calls and shows of somebody: they choose it themselves. */
teamApi.put('/api/team/members/me/profile', ({ world, addressOf, asker, body }) => {
  const { display_name, avatar } = texts(body, 'display_name', 'avatar')
  const nickname = display_name.trim()
  // Spreading counts code points, so an emoji such as 😀 counts as 1 where length would say 2.
  // Spaces at the ends are already gone.
  if ([...nickname].length > longestNickname) return nameTooLong
  // A picture has to be the asker's own. Without one there must be a nickname, so a name of " "
  // alone is invalid.
  if (avatar ? !isOwnPicture(world, asker.account.id, avatar) : !nickname) return refusals.invalid
  const member = {
    ...asker.member,
    nickname: nickname || asker.member.nickname,
    avatar: avatar || asker.member.avatar,
  }
  // Moves the picture into the team's space, since the team's profile is what shows it from now
  // on.
  if (avatar) moveObject(world, avatar, asker.team.id)
  members(world).put(member)
  return { member: memberRecord({ world, addressOf }, member) }
})

managerApi.put('/api/team/members/:id/role', ({ world, asker, params, body }) => {
  const member = memberBelow(world, asker, params.id)
  if (member instanceof Refusal) return member
  // Comes after memberBelow, so an admin who names an unknown person gets a 404 and not a refusal
  // of the right.
  if (asker.member.role !== 'owner') return refusals.notAllowed
  const { role } = texts(body, 'role')
  // "owner" can't be given here; that takes an ownership transfer, which changes both people.
  if (role !== 'admin' && role !== 'member') return refusals.invalid
  members(world).put({ ...member, role })
})

managerApi.put('/api/team/members/:id/status', ({ world, asker, params, body }) => {
  const member = memberBelow(world, asker, params.id)
  if (member instanceof Refusal) return member
  const { status } = texts(body, 'status')
  if (status !== 'active' && status !== 'disabled') return refusals.invalid
  members(world).put({ ...member, status })
})

managerApi.post('/api/team/members/:id/remove', ({ world, asker, params, body }) => {
  const member = memberBelow(world, asker, params.id)
  if (member instanceof Refusal) return member
  const { receiver_user_id } = texts(body, 'receiver_user_id')
  const receiver = findMember(world, asker.team.id, receiver_user_id)
  // Also catches an unknown receiver, whose status is undefined. Nobody can inherit from
  // themselves, as the files would go with them.
  if (receiver?.status !== 'active' || receiver.id === member.id) return noReceiver
  removeMember(world, member, receiver)
})

/** Owners decide on admins and members, admins on members only; nobody on themselves. */
function memberBelow(world: World, asker: TeamAsker, account: string): Member | Refusal {
  const member = findMember(world, asker.team.id, account)
  if (!member) return refusals.notFound
  // An owner is never below anybody, which also keeps owners from acting on themselves. An admin
  // passes for an owner but not for another admin or themselves.
  const isBelow =
    member.role === 'member' || (member.role === 'admin' && asker.member.role === 'owner')
  // A pending member is refused even to the owner.
  return isBelow && member.status !== 'pending' ? member : refusals.notAllowed
}

const noReceiver = refuse(400, [
  '请选择一位可用的接收成员',
  '請選擇一位可用的接收成員',
  'Choose an active member to receive the files',
  'ファイルを引き継ぐ有効なメンバーを選択してください',
])

const nameTooLong = refuse(400, [
  '昵称最多 50 个字',
  '暱稱最多 50 個字',
  'A nickname has at most 50 characters',
  'ニックネームは50文字以内で入力してください',
])
