import { computed, ref, watch, type Ref } from 'vue'
import { loginPopupVisible } from '@/common/account/loginHost'
import { userInfo } from '@/store/userInfo'
import { isWorkspaceReady, isWorkspaceUsable, storedUserToken } from '@/store/workspaceSession'
import type { SpacesSheet } from './spaceGuard'

interface Home {
  spaces: SpacesSheet
  isVisible: Ref<boolean>
  requestHomeLogin: () => void
}

/**
 * Some links come for a new team. Its form waits until somebody is signed in and it is known where
 * they work; who closes the login without one has thought better of it.
 */
export function useTeamCreation({ spaces, isVisible, requestHomeLogin }: Home) {
  const isWanted = ref(false)
  let isLoginAsked = false

  const next = computed(() => {
    if (!isWanted.value || !isVisible.value) return 'none'
    if (isWorkspaceUsable() && !userInfo.isLogin) return storedUserToken() ? 'none' : 'login'
    return isWorkspaceReady() ? 'form' : 'space'
  })
  watch(
    next,
    (step) => {
      if (step === 'space') void spaces.value?.initializeEntry()
      if (step === 'form') {
        isWanted.value = false
        spaces.value?.openCreate()
      }
      if (step === 'login' && !isLoginAsked) {
        isLoginAsked = true
        requestHomeLogin()
      }
    },
    { flush: 'post' },
  )
  watch(loginPopupVisible, (isOpen) => {
    if (isOpen) return
    if (isLoginAsked && !storedUserToken()) isWanted.value = false
    isLoginAsked = false
  })

  return { wantTeamCreation: () => void (isWanted.value = true) }
}
