import { watch, type Ref } from 'vue'
import { isOutOfTeam, reportTeamAccessError } from '@/common/team/teamAccess'
import { fetchCurrentTeam } from '@/common/team/teamApi'
import { readMembership } from '@/common/team/teamRoles'
import {
  captureWorkspaceContext,
  isWorkspaceContextCurrent,
  WorkspaceAccessError,
} from '@/common/team/workspaceContext'
import { onPageShow } from '@/platform/pages/pageLife'
import { isConnected } from '@/platform/plugins/ts-networkInfo'
import { accessNotice } from '@/store/accessNotice'
import { isRecordingInactive } from '@/store/recording/recordingState'
import { teamRefusals, teamSession } from '@/store/workspaceSession'

/**
 * Finds out whenever the page shows, in each new space and after a refusal that the member has been
 * disabled or removed.
 */
export function useDisabledProbe(isOnTop: Ref<boolean>) {
  let isProbing = false

  async function probe() {
    isProbing = true
    await lookUpMember()
    isProbing = false
  }

  async function lookUpMember() {
    const context = captureWorkspaceContext()
    const isPossible = context.teamId && isWorkspaceContextCurrent(context) && isConnected()
    if (!isPossible) return
    const { code, data } = await fetchCurrentTeam(context.token)
    const isOut = await isOutOfTeam(context, code)
    const isDisabled = code === 200 && readMembership(data).isDisabled
    if (!isOnTop.value || !(isOut || isDisabled)) return
    reportTeamAccessError(new WorkspaceAccessError(isOut ? 'gone' : 'disabled', '', context))
  }
  onPageShow(() => void probe())
  watch(
    () => teamSession.revision,
    () => isOnTop.value && void probe(),
  )
  watch(teamRefusals, () => {
    // The look itself is refused, too, and who records hears of it once.
    const isNew = !isProbing && !accessNotice.current && isRecordingInactive()
    if (isOnTop.value && isNew) void probe()
  })
}
