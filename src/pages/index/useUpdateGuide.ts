import { computed, ref, watch, type Ref } from 'vue'
import { privacyAuthorized } from '@/common/start/privacyGate'
import { readStorage, writeStorage } from '@/platform/storage'
import { userInfo } from '@/store/userInfo'
import { isWorkspaceUsable } from '@/store/workspaceSession'
import type { WorkspaceTabState } from './homeState'

interface GuidedPage {
  tabs: WorkspaceTabState
  /** It is drawn and in front. */
  isVisible: Readonly<Ref<boolean>>
  isCreateMenuOpen: Ref<boolean>
}

/**
 * Shows everybody who knew the app before, once, where else content comes from: first the button,
 * then the menu behind it. Whoever leaves it early meets it again when they come back.
 */
export function useUpdateGuide({ tabs, isVisible, isCreateMenuOpen }: GuidedPage) {
  /** 0 while it isn't shown. */
  const step = ref<0 | 1 | 2>(0)
  let guided = ''

  const user = computed(() =>
    privacyAuthorized.value && userInfo.isLogin ? String(userInfo.user_id) : '',
  )
  const hasRoom = computed(
    () => isVisible.value && tabs.activeTab === 'home' && isWorkspaceUsable(),
  )

  watch([user, hasRoom], () => {
    if (step.value && (user.value !== guided || !isVisible.value)) leaveGuide()
    if (!step.value && hasRoom.value && user.value && isNewTo(user.value)) {
      guided = user.value
      goTo(1)
    }
  })

  function goTo(next: 0 | 1 | 2) {
    step.value = next
    isCreateMenuOpen.value = next === 2
  }

  /** Without having seen it all. */
  function leaveGuide() {
    guided = ''
    goTo(0)
  }

  function finishGuide() {
    if (!step.value) return
    if (guided && guided === user.value) writeStorage(seenKey(guided), true)
    leaveGuide()
  }

  return {
    guideStep: step,
    nextStep: () => goTo(2),
    previousStep: () => goTo(1),
    leaveGuide,
    finishGuide,
  }
}

const seenKey = (userId: string) => `workspace_update_guide_v1_seen:${userId}`

function isNewTo(userId: string) {
  const isEligible = readStorage('workspace_update_guide_v1_eligible') === 'yes'
  return isEligible && readStorage(seenKey(userId)) !== true
}
