/*
 * Serves the signed-in person's own account: reading it, renewing the token, registering the phone
 * for push, changing name or picture, and asking for deletion. Changes are written as a copy of
 * the whole account with some fields replaced, so a new handler has to spread the account first or
 * lose the rest. A handler that returns nothing has succeeded, while a returned refusal becomes
 * the error the app shows.
 */
import { api } from '../api.ts'
import { accounts, givePhone, longestNickname, type Account } from '../data/accounts.ts'
import { defaultLexiconId } from '../data/lexicons.ts'
import { pictureAddress } from '../data/objectAddresses.ts'
import { isOwnPicture, moveObject } from '../data/objects.ts'
import { receivedShares } from '../data/shares.ts'
import { endTokens, renewToken } from '../data/tokens.ts'
import { dateText } from '../dates.ts'
import { texts } from '../json.ts'
import { localeOf } from '../locale.ts'
import { refusals, refuse } from '../refusals.ts'

const daysToComeBack = 15

api.get('/api/userinfo', ({ world, asker: { account }, addressOf }) => ({
  user_id: account.id,
  status: 1,
  source: sourceOf(account),
  phone: account.phone,
  email: account.email,
  nickname: account.nickname,
  avatar: pictureAddress({ addressOf }, account.avatar),
  profile: '',
  has_profile: account.profile !== undefined,
  user_type: account.userType ?? 'normal',
  global_conversation_id: 0,
  unread_share_count: receivedShares(world, account.id).filter(({ share }) => share.state === 'new')
    .length,
  default_hot_word_lexicon_id: defaultLexiconId(world, account.id),
  nps_status: '',
  has_content_rating: true,
  created_at: dateText(account.createdAt),
  updated_at: dateText(account.updatedAt),
  last_login: dateText(account.lastLogin),
}))

/**
 * The first match wins: an account with both wechat and a phone counts as 'wechat', and one with
 * neither as 'email'.
 */
function sourceOf({ phone, wechat }: Account) {
  if (wechat) return 'wechat'
  return phone ? 'phone' : 'email'
}

api.post('/api/renew-token', ({ world, incoming }) => {
  renewToken(world, incoming.headers.authorization ?? '')
})

api.put('/api/user/client-id', ({ world, asker: { account }, incoming, body }) => {
  const { client_id: pushClient } = texts(body, 'client_id')
  givePhone(world, account, pushClient, localeOf(incoming))
})

/** The app sends only what its user changed. */
api.put('/api/user/info', ({ world, asker: { account }, body }) => {
  const { nickname, avatar } = texts(body, 'nickname', 'avatar')
  const name = nickname.trim()
  // Spreading counts code points, so an emoji such as 😀 counts as one, where length would give
  // two.
  if ([...name].length > longestNickname) return nameTooLong
  // With a picture, only its ownership matters and the name may be empty, which keeps the old one.
  // Without a picture, a name is required.
  if (avatar ? !isOwnPicture(world, account.id, avatar) : !name) return refusals.invalid
  if (avatar) moveObject(world, avatar, account.id)
  accounts(world).put({
    ...account,
    nickname: name || account.nickname,
    avatar: avatar || account.avatar,
    updatedAt: Date.now(),
  })
  return undefined
})

/** Signs the owner out everywhere, and tells them nothing more. The account itself waits for them for some days. */
api.post('/api/user/delete-request', ({ world, asker: { account } }) => {
  const endsAt = Date.now() + daysToComeBack * 24 * 60 * 60 * 1000
  // Only marks the account with its end, 1,296,000,000 ms from now, and clears its push client.
  // The row must stay, so that signing in before then finds it again.
  accounts(world).put({ ...account, endsAt, pushClient: '' })
  endTokens(world, account.id)
})

/**
 * The handler above reads this only when a request comes, after the module has loaded. The texts
 * spell out 20, so they must change together with longestNickname.
 */
const nameTooLong = refuse(400, [
  '昵称最多 20 个字',
  '暱稱最多 20 個字',
  'A nickname has at most 20 characters',
  'ニックネームは20文字以内で入力してください',
])
