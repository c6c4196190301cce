import { managerApi, teamApi, type TeamAsker } from '../api.ts'
import { memberRecord } from '../data/teamAnswers.ts'
import { members, membersOf, removeMember, type Member } from '../data/teams.ts'
import { texts } from '../json.ts'
import { pageOf } from '../paging.ts'
import { refuse, Refusal, refusals } from '../refusals.ts'
import type { World } from '../world.ts'

teamApi.get('/api/team/members', ({ world, addressOf, asker: { team }, query }) => {
  const { status = 'current' } = query
  const list = membersOf(world, team.id)
    .filter((member) => status === 'current' || member.status === status)
    .map((member) => memberRecord({ world, addressOf }, member))
  return pageOf(list, query)
})

managerApi.put('/api/team/members/:id/role', ({ world, asker, params, body }) => {
  const member = memberBelow(world, asker, params.id)
  if (member instanceof Refusal) return member
  if (asker.member.role !== 'owner') return refusals.notAllowed
  const { role } = texts(body, 'role')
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
  const receiver = findMember(world, asker, receiver_user_id)
  if (receiver?.status !== 'active' || receiver.id === member.id) return noReceiver
  removeMember(world, member, receiver)
})

function findMember(world: World, { team }: TeamAsker, account: string) {
  return membersOf(world, team.id).find((member) => member.account === account)
}

/** Owners decide on admins and members, admins on members only; nobody on themselves. */
function memberBelow(world: World, asker: TeamAsker, account: string): Member | Refusal {
  const member = findMember(world, asker, account)
  if (!member) return refusals.notFound
  const isBelow =
    member.role === 'member' || (member.role === 'admin' && asker.member.role === 'owner')
  return isBelow && member.status !== 'pending' ? member : refusals.notAllowed
}

const noReceiver = refuse(400, [
  '请选择一位可用的接收成员',
  '請選擇一位可用的接收成員',
  'Choose an active member to receive the files',
  'ファイルを引き継ぐ有効なメンバーを選択してください',
])
