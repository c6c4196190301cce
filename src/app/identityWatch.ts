/*
 * Watches who is signed in and in which space, and starts the waiting uploads once both are
 * settled.
 */
import { watch } from 'vue'
import { appShell } from '@/common/start/appShellState'
import { privacyAuthorized } from '@/common/start/privacyGate'
import { checkSharedFiles } from '@/hooks/useShareExtension'
import { checkLocalUpload } from '@/store/listStore'
import { spaceIdentity } from '@/store/spaceIdentity'
import { userInfo } from '@/store/userInfo'
import { isWorkspaceSettled } from '@/store/workspaceSession'

/** Another account or space: what waits on the phone may go out now. */
export function watchIdentity() {
  // One undefined stands for every state that is not ready. The watch is not immediate, so an
  // identity that is ready from the beginning brings no call before it changes.
  const readyIdentity = () => (isSignedIn() ? spaceIdentity() : undefined)
  watch(readyIdentity, (identity) => {
    if (identity === undefined) return
    checkLocalUpload('refresh')
    if (appShell.appVisible) checkSharedFiles()
  })
}

function isSignedIn(): boolean {
  const { isLogin, user_id } = userInfo
  return privacyAuthorized.value && isLogin && user_id !== '' && isWorkspaceSettled()
}
