/*
 * Joins a share controller to a component. The controller works on the reactive `state`, and what
 * it needs, from authorization to sending, is passed in as functions. `shown` copies `state` while
 * the sheet is visible and keeps the last copy afterwards.
 */
import { computed, onScopeDispose, reactive, watch } from 'vue'
import { fetchAudioDetail, fetchRecentRecipients, shareToUser } from '@/common/sharing/shareApi'
import { createShareController, type ShareMode } from '@/common/sharing/shareController'
import { buildShareLink } from '@/common/sharing/shareLink'
import { createSharePlatform } from '@/common/sharing/sharePlatform'
import { shareScope } from '@/common/sharing/shareScope'
import { closedShareSheet, type ShareSheetState } from '@/common/sharing/shareSheetState'
import { authorizeTeamAction, explainTeamDenial } from '@/common/team/teamAccess'
import { resolveWorkspaceTheme } from '@/common/workspaceTheme'
import { isConnected } from '@/platform/plugins/ts-networkInfo'
import { teamSession } from '@/store/workspaceSession'
import { shareCopy } from './shareExportedFile'
import { useRetryOnline } from './useRetryOnline'

/** The share sheet of a component. It closes when another user or space comes. */
export function useSharePanel(mode: ShareMode) {
  const state = reactive(closedShareSheet())
  const service = createShareController(state, {
    scope: shareScope,
    online: isConnected,
    authorize: authorizeTeamAction,
    denied: explainTeamDenial,
    link: buildShareLink,
    recent: fetchRecentRecipients,
    send: shareToUser,
    audio: fetchAudioDetail,
    platform: createSharePlatform((path) => void shareCopy(path)),
  })

  // Sync, so that the sheet closes as the signature changes, before later code can act in the new
  // scope with the former one's content.
  watch(() => shareScope().signature, service.close, { flush: 'sync' })
  onScopeDispose(service.dispose)
  // Joins two errors into one, the link's before that of the recipients. Being computed, it gives
  // the present error when the network is back, not the one at setup.
  useRetryOnline(
    reactive({ error: computed(() => state.linkError || state.recentError) }),
    service.retry,
  )

  /** What a closing sheet goes on showing while it moves away. */
  const shown = computed<ShareSheetState>((before) =>
    state.visible || !before ? { ...state } : before,
  )

  return {
    state,
    shown,
    service,
    theme: computed(() => resolveWorkspaceTheme(teamSession.teamId ? 'team' : 'personal')),
    open: (recordId: string, filename = '') => void service.open(recordId, filename, mode),
    // Only the closing is passed on; opening needs a record and goes through `open`.
    onVisible(isVisible: boolean) {
      if (!isVisible) service.close()
    },
  }
}
