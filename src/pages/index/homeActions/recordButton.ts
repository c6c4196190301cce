import { ref, type Ref } from 'vue'
import { openRecordingPage } from '@/common/records/recordingEntry'
import { unlessGivenUp } from '@/common/team/accessSign'
import { authorizeTeamAction } from '@/common/team/teamAccess'
import { belongsToCurrentWorkspace } from '@/common/team/workspaceContext'
import { until } from '@/common/until'
import { isConnected } from '@/platform/plugins/ts-networkInfo'
import { findLocalRecord } from '@/store/listStore'
import { recordId, recordingStatus } from '@/store/recording/recordingState'
import { userInfo } from '@/store/userInfo'
import { isWorkspaceUsable, workspaceBoot } from '@/store/workspaceSession'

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
  /** Grows with each tap that has to wait, and when its user wants something else. */
  const wishes = ref(0)

  const dropEarlyTap = () => void wishes.value++

  function open() {
    openedAt = performance.now()
    openRecordingPage()
  }

  async function startRecordingFromHome() {
    if (isEnteringSpace()) {
      if (!(await unlessGivenUp(startInSpace()))) dropEarlyTap()
      return
    }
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

  /** The app has just started: the tap counts as soon as the user is in their team again. */
  async function startInSpace() {
    const wish = ++wishes.value
    const isDropped = () => wish !== wishes.value || !isVisible.value
    await until(() => isDropped() || !isEnteringSpace())
    // Who has to choose a space is being asked.
    if (!isDropped() && workspaceBoot.status !== 'choose') await startRecordingFromHome()
  }

  return { startRecordingFromHome, dropEarlyTap }
}

const isEnteringSpace = () => workspaceBoot.status === 'loading' && !isWorkspaceUsable()

/** A recording of the current space runs already: no right is needed to go back to it. */
function isRecordingHere(): boolean {
  const isRunning = (status: string) => status === 'recording' || status === 'paused'
  const record = isRunning(recordingStatus.value) ? findLocalRecord(recordId.value) : null
  return record !== null && isRunning(record.status) && belongsToCurrentWorkspace(record)
}
