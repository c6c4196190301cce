import { reactive, ref } from 'vue'
import { coerceBoolean, coerceString, finiteNumberOr, recordOf, type ReadBy } from '@/common/json'

/** What the service knows of the account. Times are its texts. */
export type UserProfile = ReadBy<typeof readProfile>
export const readProfile = recordOf({
  user_id: coerceString,
  status: (value) => finiteNumberOr(value, 1),
  /** Key or address of the picture. */
  avatar: coerceString,
  created_at: coerceString,
  source: coerceString,
  phone: coerceString,
  nickname: coerceString,
  last_login: coerceString,
  updated_at: coerceString,
  profile: coerceString,
  /** "dev" accounts see the developer tools. */
  user_type: (value) => coerceString(value) || 'normal',
  /** The profile questionnaire has been answered. */
  has_profile: coerceBoolean,
  global_conversation_id: finiteNumberOr,
  unread_share_count: finiteNumberOr,
  email: coerceString,
  default_hot_word_lexicon_id: finiteNumberOr,
  nps_status: coerceString,
  has_content_rating: (value) => value !== false,
})

export interface UserInfo extends UserProfile {
  /** Copy of the login token as last loaded. */
  token: string
  isLogin: boolean
}

export const signedOut: UserInfo = { ...readProfile({}), token: '', isLogin: false }

/** The signed-in user, which nearly every screen follows. */
export const userInfo = reactive<UserInfo>({ ...signedOut })

/** Grows with every change of account or space: an answer for another revision is stale. */
export const accountRevision = ref(0)
