import { watch } from 'vue'
import { appShell } from '@/common/start/appShellState'
import { privacyAuthorized } from '@/common/start/privacyGate'
import { checkSharedFiles } from '@/hooks/useShareExtension'
import { checkLocalUpload } from '@/store/listStore'
import { userInfo } from '@/store/userInfo'
import { isWorkspaceReady, storedUserToken, teamSession } from '@/store/workspaceSession'

/** Another account or space: what waits on the phone may go out now. */
export function watchIdentity() {
  const identity = [
    isSignedIn,
    storedUserToken,
    () => userInfo.user_id,
    () => teamSession.teamId,
    () => teamSession.revision,
  ]
  watch(identity, () => {
    if (!isSignedIn()) return
    checkLocalUpload('refresh')
    if (appShell.appVisible) checkSharedFiles()
  })
}

function isSignedIn(): boolean {
  const { isLogin, user_id } = userInfo
  return privacyAuthorized.value && isLogin && user_id !== '' && isWorkspaceReady()
}
