import { watch, type Ref } from 'vue'
import { reportTeamAccessError } from '@/common/team/teamAccess'
import { fetchCurrentTeam } from '@/common/team/teamApi'
import { readMembership } from '@/common/team/teamRoles'
import {
  captureWorkspaceContext,
  isWorkspaceContextCurrent,
  WorkspaceAccessError,
} from '@/common/team/workspaceContext'
import { onPageShow } from '@/platform/pages/pageLife'
import { isConnected } from '@/platform/plugins/ts-networkInfo'
import { teamSession } from '@/store/workspaceSession'

/** Finds out whenever the page shows, and in each new space, that the member has been disabled. */
export function useDisabledProbe(isOnTop: Ref<boolean>) {
  async function probe() {
    const context = captureWorkspaceContext()
    const isPossible = context.teamId && isWorkspaceContextCurrent(context) && isConnected()
    if (!isPossible) return
    const { code, data } = await fetchCurrentTeam(context.token)
    if (code !== 200 || !isOnTop.value || !readMembership(data).isDisabled) return
    reportTeamAccessError(new WorkspaceAccessError('disabled', '', context))
  }
  onPageShow(() => void probe())
  watch(
    () => teamSession.revision,
    () => isOnTop.value && void probe(),
  )
}
