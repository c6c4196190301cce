/*
 * Changes a team's public ID, hands the team to another member and dissolves it. Managers may do
 * the first, owners the other two, which also need the current public ID typed as confirmation.
 * Each route checks its input in full and calls the function that changes the data as its last
 * step, so a refusal leaves the team as it was.
 */
import { managerApi, ownerApi } from '../api.ts'
import { endTeam, findMember, giveTeam, isPublicIdTaken, renameTeamId } from '../data/teams.ts'
import { texts } from '../json.ts'
import { refuse } from '../refusals.ts'

/** Whoever asks again because they heard no answer has what they want. */
managerApi.put('/api/team/organization-id', ({ world, asker: { team }, body }) => {
  const publicId = texts(body, 'new_organization_id').new_organization_id.trim()
  // Has to come before the check for a final ID; otherwise repeating a successful change would get
  // a 409.
  if (publicId === team.publicId) return
  if (team.isPublicIdFinal) return idIsFinal
  // Without the u and i flags, \w means ASCII letters, digits and the underscore: "Market_2026"
  // passes, "ééééé" doesn't.
  if (!/^[\w-]{3,32}$/.test(publicId)) return badId
  if (isPublicIdTaken(world, publicId, team)) return idIsTaken
  renameTeamId(world, team, publicId)
})

ownerApi.post('/api/team/ownership-transfer', ({ world, asker: { team, member }, body }) => {
  const { target_user_id, confirm_organization_id } = texts(
    body,
    'target_user_id',
    'confirm_organization_id',
  )
  // Compared exactly, without trimming or ignoring capitals.
  if (confirm_organization_id !== team.publicId) return notConfirmed
  const receiver = findMember(world, team.id, target_user_id)
  // Refuses an unknown, pending or disabled receiver, and the owner themselves.
  if (receiver?.status !== 'active' || receiver.id === member.id) return noReceiver
  giveTeam(world, member, receiver)
})

ownerApi.post('/api/team/dissolve', ({ world, asker: { team }, body }) => {
  const { confirm_organization_id } = texts(body, 'confirm_organization_id')
  if (confirm_organization_id !== team.publicId) return notConfirmed
  endTeam(world, team)
})

const badId = refuse(400, [
  '团队 ID 需为 3 至 32 个字母、数字、下划线或连字符',
  '團隊 ID 需為 3 至 32 個字母、數字、底線或連字號',
  'A team ID has 3 to 32 letters, numbers, underscores or hyphens',
  'チームIDは、英数字、アンダースコア、ハイフンの3～32文字で入力してください',
])

const idIsTaken = refuse(409, [
  '该团队 ID 已被使用，请换一个',
  '此團隊 ID 已被使用，請換一個',
  'This team ID is taken. Please choose another one.',
  'このチームIDはすでに使われています。別のIDを入力してください。',
])

const idIsFinal = refuse(409, [
  '团队 ID 只能修改一次',
  '團隊 ID 只能修改一次',
  'The team ID can only be changed once',
  'チームIDを変更できるのは一度だけです',
])

const notConfirmed = refuse(400, [
  '请输入当前团队 ID 进行确认',
  '請輸入目前的團隊 ID 以確認',
  'Enter the current team ID to confirm',
  '確認のため、現在のチームIDを入力してください',
])

const noReceiver = refuse(400, [
  '请选择一位可用的成员接收团队',
  '請選擇一位可用的成員接收團隊',
  'Choose an active member to receive the team',
  'チームを引き継ぐ有効なメンバーを選択してください',
])
