import type { Text } from '../../src/texts.ts'
import { api } from '../api.ts'
import { accounts, findAccount, type Account } from '../data/accounts.ts'
import { notify } from '../data/notices.ts'
import { pictureAddress } from '../data/objectAddresses.ts'
import { recordItem, recordName } from '../data/recordAnswers.ts'
import { findRecord } from '../data/records.ts'
import {
  giveShare,
  linkIdOf,
  mayReceive,
  openingIdOf,
  receivedShares,
  shares,
} from '../data/shares.ts'
import { dateText } from '../dates.ts'
import { textList, texts, type JsonObject } from '../json.ts'
import { pageOf } from '../paging.ts'
import { refuse, refusals } from '../refusals.ts'
import type { World } from '../world.ts'

/** What others shared with somebody; in a team, only what is the team's. */
api.get('/api/share/list', (request) => {
  const { world, addressOf, asker, query } = request
  const { account, membership, space } = asker
  const found = receivedShares(world, account.id).filter(
    ({ record }) => !membership || record.space === space,
  )
  const page = pageOf(found, query)
  const list = page.list.map(({ share, record }) => {
    const from = accounts(world).get(share.from)
    return {
      public_id: share.id,
      share_id: openingIdOf(world, share, record),
      audio_public_id: record.id,
      // Where others keep it is their own affair.
      audio_info: recordItem(request, { ...record, folder: '', liveTranscript: '' }, account.id),
      is_view: Number(share.state === 'seen'),
      created_at: dateText(share.sharedAt),
      from_user_id: share.from,
      from_user_name: from?.nickname ?? '',
      from_user_avatar: pictureAddress({ addressOf }, from?.avatar ?? ''),
    }
  })
  return { ...page, list, total: found.length }
})

api.post('/api/share/list/batch-remove', ({ world, asker, body }) => {
  const ids = [...new Set(textList(body, 'public_ids'))]
  const some = ids.flatMap((id) => shares(world).get(id) ?? [])
  if (ids.length === 0) return refusals.invalid
  if (some.some(({ to }) => to !== asker.account.id)) return refusals.notFound
  for (const share of some) shares(world).put({ ...share, state: 'removed' })
})

api.post('/api/share/enable', ({ world, asker, body }) => {
  const record = findRecord(world, asker.space, texts(body, 'audio_public_id').audio_public_id)
  return record ? { share_id: linkIdOf(world, record) } : refusals.notFound
})

/** With whom somebody shared before. Of an address they learn only what they typed themselves. */
api.get('/api/share/recent', ({ world, addressOf, asker, query }) => {
  const record = findRecord(world, asker.space, query.audio_public_id ?? '')
  if (!record) return refusals.notFound
  const given = shares(world)
    .all()
    .filter((share) => share.from === asker.account.id && mayReceive(world, record, share.to))
    .toSorted((one, other) => other.sharedAt - one.sharedAt)
  const list = [...new Set(given.map(({ to }) => to))].flatMap((to) => {
    const person = accounts(world).get(to)
    if (!person) return []
    const toPerson = given.filter((share) => share.to === to)
    const typed = (own: string) => (toPerson.some(({ address }) => address === own) ? own : '')
    return {
      user_id: to,
      email: typed(person.email),
      phone: typed(person.phone),
      nickname: person.nickname,
      avatar: pictureAddress({ addressOf }, person.avatar),
      is_shared_to_user: toPerson.some(
        (share) => share.record === record.id && share.state !== 'removed',
      ),
    }
  })
  return pageOf(list, query)
})

api.post('/api/share/to-user', ({ world, asker, body }) => {
  const { account } = asker
  const record = findRecord(world, asker.space, texts(body, 'audio_public_id').audio_public_id)
  if (!record) return refusals.notFound
  const recipient = findRecipient(world, body)
  if (!recipient) return nobody
  if (recipient.id === account.id) return oneself
  if (!mayReceive(world, record, recipient.id)) return outsideTeam

  const { phone, email } = texts(body, 'phone', 'email')
  const address = phone ? recipient.phone : email && recipient.email
  const share = giveShare(world, { record: record.id, from: account.id, to: recipient.id, address })
  notify(world, recipient.id, {
    type: 'audio.file.shared',
    public_id: openingIdOf(world, share, record),
    title: sharedWithYou,
    values: { name: account.nickname },
    content: recordName(record),
  })
  return undefined
})

/** Named by exactly one of the three. */
function findRecipient(world: World, body: JsonObject): Account | undefined {
  const { phone, email, user_id } = texts(body, 'phone', 'email', 'user_id')
  const wanted = (phone || email || user_id).trim().toLowerCase()
  if (!wanted) return undefined
  return findAccount(world, (one) => {
    if (phone) return one.phone === wanted
    return email ? one.email.toLowerCase() === wanted : one.id === wanted
  })
}

const sharedWithYou: Text = [
  '{name} 向你分享了录音',
  '{name} 與你分享了錄音',
  '{name} shared a recording with you',
  '{name}さんが録音を共有しました',
]

const nobody = refuse(404, [
  '没有找到该用户',
  '找不到該使用者',
  'There is no such user',
  'ユーザーが見つかりません',
])

const oneself = refuse(400, [
  '不能分享给自己',
  '無法分享給自己',
  'You cannot share with yourself',
  '自分自身には共有できません',
])

const outsideTeam = refuse(400, [
  '团队文件只能分享给团队成员',
  '團隊檔案只能分享給團隊成員',
  'Team files can only be shared with members of the team',
  'チームのファイルはメンバーにのみ共有できます',
])
