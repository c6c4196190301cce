import { givePhone } from '../data/accounts.ts'
import { api } from '../api.ts'
import { dateText } from '../dates.ts'
import { texts } from '../json.ts'
import { pictureAddress } from '../data/objectAddresses.ts'
import { renewToken } from '../data/tokens.ts'

api.get('/api/userinfo', ({ asker: { account }, addressOf }) => ({
  user_id: account.id,
  status: 1,
  source: account.phone ? 'phone' : 'email',
  phone: account.phone,
  email: account.email,
  nickname: account.nickname,
  avatar: pictureAddress({ addressOf }, account.avatar),
  profile: '',
  // Nobody is asked to fill in a profile that the service can't take yet.
  has_profile: true,
  user_type: account.userType ?? 'normal',
  global_conversation_id: 0,
  unread_share_count: 0,
  default_hot_word_lexicon_id: 0,
  nps_status: '',
  has_content_rating: true,
  created_at: dateText(account.createdAt),
  updated_at: dateText(account.updatedAt),
  last_login: dateText(account.lastLogin),
}))

api.post('/api/renew-token', ({ world, incoming }) => {
  renewToken(world, incoming.headers.authorization ?? '')
})

api.put('/api/user/client-id', ({ world, asker: { account }, body }) => {
  const { client_id: pushClient } = texts(body, 'client_id')
  givePhone(world, account, pushClient)
})
