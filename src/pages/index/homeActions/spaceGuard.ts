import type { Ref } from 'vue'
import { currentLocale } from '@/common/i18n'
import { selectHomeTexts } from '@/common/i18n/homeTexts'
import { selectSpaceTexts } from '@/common/team/spaceSelectorTexts'
import { showAppToast } from '@/common/toast'
import type WorkspaceSpaces from '@/components/workspace-spaces/workspace-spaces.vue'
import { isConnected } from '@/platform/plugins/ts-networkInfo'
import { isWorkspaceUsable, workspaceBoot } from '@/store/workspaceSession'

export type SpacesSheet = Readonly<Ref<InstanceType<typeof WorkspaceSpaces> | null>>

/** In ms: who taps impatiently reads each reason once. */
const quietTime = 1500

/**
 * Keeps actions away from a space that is still being restored or can't be: it tries that again and
 * tells the user what is going on.
 */
export function createSpaceGuard(spaces: SpacesSheet) {
  let toldAt = -Infinity

  return function ensureWorkspaceUsable(): boolean {
    if (isWorkspaceUsable()) return true
    const hasFailed = workspaceBoot.status === 'failed'
    void spaces.value?.initializeEntry()
    const now = performance.now()
    if (now - toldAt > quietTime) {
      toldAt = now
      showAppToast({ title: reason(hasFailed) })
    }
    return false
  }
}

function reason(hasFailed: boolean) {
  const texts = selectHomeTexts(currentLocale())
  if (!hasFailed) return texts.loading
  return isConnected() ? selectSpaceTexts(currentLocale()).loadFailed : texts.offline
}
