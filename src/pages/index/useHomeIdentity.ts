/*
 * Derives the name, the key and the texts of the current space from the stores, as computed values
 * that follow a change of language, account or team.
 */
import { computed } from 'vue'
import { currentLocale } from '@/common/i18n'
import { selectHomeTexts } from '@/common/i18n/homeTexts'
import { useSpaceLook } from '@/hooks/useSpaceLook'
import { spaceIdentity } from '@/store/spaceIdentity'
import { userInfo } from '@/store/userInfo'
import { teamSession } from '@/store/workspaceSession'
import type { WorkspaceIdentity } from './homeState'

/** The space that the user works in, as the page names it. */
export function useHomeIdentity() {
  const { personal, isInTeam } = useSpaceLook()
  const copy = computed(() => selectHomeTexts(currentLocale()))

  const identity = computed<WorkspaceIdentity>(() => {
    const key = String(spaceIdentity())
    if (isInTeam.value) {
      const { teamName, avatar } = teamSession
      return { key, type: 'team', name: teamName, avatar }
    }
    const nickname = userInfo.isLogin ? userInfo.nickname : ''
    // Somebody signed out, or without a nickname, gets the general word alone, with no suffix.
    const name = nickname ? nickname + copy.value.spaceSuffix : copy.value.personal
    // key and name stand after the spread, so they replace those of personal.
    return { ...personal.value, key, name }
  })
  // Watchers of this string stay quiet when only the name or the avatar changes.
  const identityKey = computed(() => identity.value.key)

  return { copy, personal, identity, identityKey }
}
