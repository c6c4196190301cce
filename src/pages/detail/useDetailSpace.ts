import { computed, ref } from 'vue'
import { currentLocale } from '@/common/i18n'
import { selectDetailModuleTexts } from '@/common/i18n/detailModuleTexts'
import { authorizeTeamAction } from '@/common/team/teamAccess'
import type { TeamOperation } from '@/common/team/teamAccessTexts'
import { useSpaceLook } from '@/hooks/useSpaceLook'
import { pageUrl } from '@/platform/pages/address'
import {
  onPageHide,
  onPageShow,
  onPageUnload,
  pageQuery,
  usePageOnTop,
} from '@/platform/pages/pageLife'
import { spaceIdentity } from '@/store/spaceIdentity'

/** Which record the page shows, and to whom. */
export function useDetailSpace() {
  const { record_id: recordId = '', type } = pageQuery()
  const isShared = type === 'share'

  /** What was loaded under one identity is not shown under another. A shared record is for all. */
  const identity = () => (isShared ? `share:${recordId}` : String(spaceIdentity()))

  const isOpen = ref(true)
  const isVisible = ref(true)
  /** Also while the app is not in front: what the user is writing stays. */
  const isOnTop = usePageOnTop()
  onPageShow(() => (isVisible.value = true))
  onPageHide(() => (isVisible.value = false))
  onPageUnload(() => (isOpen.value = false))

  /** Take it before waiting: afterwards it tells whether the same user still looks at the page. */
  function stillHere() {
    const owner = identity()
    return () => isOpen.value && isVisible.value && owner === identity()
  }

  /** Whether the space lets the user do it. If not, they have been told. */
  async function authorize(operation: TeamOperation = 'file-write'): Promise<boolean> {
    const owner = identity()
    return (await authorizeTeamAction(operation)) && owner === identity()
  }

  const { isInTeam, theme } = useSpaceLook()

  return {
    recordId,
    isShared,
    identity,
    isOpen,
    isVisible,
    isOnTop,
    stillHere,
    authorize,
    isInTeam,
    theme,
    copy: computed(() => selectDetailModuleTexts(currentLocale())),
    /** Where a login comes back to. */
    returnUrl: recordId
      ? pageUrl('/pages/detail/index', {
          record_id: recordId,
          type: isShared ? 'share' : undefined,
        })
      : '/pages/index/index',
  }
}

export type DetailSpace = ReturnType<typeof useDetailSpace>
