import { computed } from 'vue'
import { currentLocale } from '@/common/i18n'
import { selectHomeTexts } from '@/common/i18n/homeTexts'
import { userInfo } from '@/store/userInfo'
import { teamSession } from '@/store/workspaceSession'
import { useSpaceLook } from './useSpaceLook'

/** Whose records a page shows, and how. */
export function useRecordSpace() {
  const { isInTeam, theme } = useSpaceLook()
  const copy = computed(() => selectHomeTexts(currentLocale()))
  const identity = computed(() => {
    if (!userInfo.isLogin) return 'personal:guest'
    return [teamSession.teamId || 'personal', userInfo.user_id, teamSession.revision].join(':')
  })
  return { identity, isInTeam, theme, copy }
}
