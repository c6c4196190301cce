import { reactive, ref } from 'vue'
import { coerceBoolean, coerceString, finiteNumberOr, recordOf } from '@/common/json'

/** What the service knows of the account. Times are its texts. */
export interface UserProfile {
  user_id: string
  status: number
  /** Key or address of the picture. */
  avatar: string
  created_at: string
  source: string
  phone: string
  nickname: string
  last_login: string
  updated_at: string
  profile: string
  /** "dev" accounts see the developer tools. */
  user_type: string
  /** The profile questionnaire has been answered. */
  has_profile: boolean
  global_conversation_id: number
  unread_share_count: number
  email: string
  default_hot_word_lexicon_id: number
  nps_status: string
  has_content_rating: boolean
}

export interface UserInfo extends UserProfile {
  /** Copy of the login token as last loaded. */
  token: string
  isLogin: boolean
}

export const readProfile = recordOf<UserProfile>({
  user_id: coerceString,
  status: (value) => finiteNumberOr(value, 1),
  avatar: coerceString,
  created_at: coerceString,
  source: coerceString,
  phone: coerceString,
  nickname: coerceString,
  last_login: coerceString,
  updated_at: coerceString,
  profile: coerceString,
  user_type: (value) => coerceString(value) || 'normal',
  has_profile: coerceBoolean,
  global_conversation_id: finiteNumberOr,
  unread_share_count: finiteNumberOr,
  email: coerceString,
  default_hot_word_lexicon_id: finiteNumberOr,
  nps_status: coerceString,
  has_content_rating: (value) => value !== false,
})

export const signedOut: UserInfo = { ...readProfile({}), token: '', isLogin: false }

/** The signed-in user, which nearly every screen follows. */
export const userInfo = reactive<UserInfo>({ ...signedOut })

/** Grows with every change of account or space: an answer for another revision is stale. */
export const accountRevision = ref(0)
