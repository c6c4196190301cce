import { computed } from 'vue'
import { resolveAvatarUrl } from '@/common/account/avatarUrl'
import { hostFor } from '@/common/hosts'
import { currentLocale } from '@/common/i18n'
import { selectHomeTexts } from '@/common/i18n/homeTexts'
import { resolveWorkspaceTheme } from '@/common/workspaceTheme'
import { userInfo } from '@/store/userInfo'
import { teamSession } from '@/store/workspaceSession'

/** The personal space as its pages name it. */
export interface PersonalSpace {
  /** Differs from account to account. */
  key: string
  type: 'personal'
  name: string
  avatar: string
}

/** How the pages that lead to other spaces show the current one. */
export function useSpaceLook() {
  const personal = computed<PersonalSpace>(() => ({
    key: `personal:${(userInfo.isLogin && userInfo.user_id) || 'guest'}`,
    type: 'personal',
    name: userInfo.nickname || selectHomeTexts(currentLocale()).personal,
    avatar: resolveAvatarUrl(userInfo.avatar, hostFor('images')),
  }))
  const isInTeam = computed(() => userInfo.isLogin && teamSession.teamId !== '')
  const theme = computed(() => resolveWorkspaceTheme(isInTeam.value ? 'team' : 'personal'))
  return { personal, isInTeam, theme }
}
