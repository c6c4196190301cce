import type { Ref } from 'vue'
import { openRecordingPage } from '@/common/records/recordingEntry'
import { authorizeTeamAction } from '@/common/team/teamAccess'
import { belongsToCurrentWorkspace } from '@/common/team/workspaceContext'
import { isConnected } from '@/platform/plugins/ts-networkInfo'
import { findLocalRecord } from '@/store/listStore'
import { recordId, recordingStatus } from '@/store/recording/recordingState'
import { userInfo } from '@/store/userInfo'

/** In ms: a second tap within it belongs to the first. */
const tapGap = 800

interface Home {
  ensureWorkspaceUsable: () => boolean
  isNavigating: () => boolean
  /** The page is in front. */
  isVisible: Ref<boolean>
}

/** Begins a recording, or leads back to the one that runs. */
export function createRecordButton({ ensureWorkspaceUsable, isNavigating, isVisible }: Home) {
  let isBusy = false
  let openedAt = -Infinity

  function open() {
    openedAt = performance.now()
    openRecordingPage()
  }

  return async function startRecordingFromHome() {
    if (!ensureWorkspaceUsable() || isNavigating() || isBusy) return
    if (performance.now() - openedAt < tapGap) return
    if (isRecordingHere() || (isConnected() && !userInfo.isLogin)) {
      open()
      return
    }
    isBusy = true
    const isAllowed = await authorizeTeamAction('recording')
    isBusy = false
    if (isAllowed && isVisible.value) open()
  }
}

/** A recording of the current space runs already: no right is needed to go back to it. */
function isRecordingHere(): boolean {
  const isRunning = (status: string) => status === 'recording' || status === 'paused'
  const record = isRunning(recordingStatus.value) ? findLocalRecord(recordId.value) : null
  return record !== null && isRunning(record.status) && belongsToCurrentWorkspace(record)
}
