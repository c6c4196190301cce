import { ref, type Ref } from 'vue'
import { openLogin } from '@/common/account/loginHost'
import { authorizeTeamAction } from '@/common/team/teamAccess'
import type UniNetwork from '@/components/uni-network/uni-network.vue'
import { userInfo } from '@/store/userInfo'
import { workspaceBoot } from '@/store/workspaceSession'
import type { SpacesSheet } from './spaceGuard'

interface Home {
  spaces: SpacesSheet
  network: Readonly<Ref<InstanceType<typeof UniNetwork> | null>>
  isOnTop: Readonly<Ref<boolean>>
  ensureWorkspaceUsable: () => boolean
  navigateOnce: (url: string) => Promise<void>
}

/** What opens from the header: other spaces, the login, and the menu of what brings content in. */
export function createHeaderMenus(home: Home) {
  const { spaces, network, isOnTop, ensureWorkspaceUsable, navigateOnce } = home
  const isCreateMenuOpen = ref(false)

  function closeHeaderMenus() {
    spaces.value?.close()
    isCreateMenuOpen.value = false
  }

  function toggleCreateMenu() {
    if (ensureWorkspaceUsable()) isCreateMenuOpen.value = !isCreateMenuOpen.value
  }

  function requestHomeLogin() {
    if (!ensureWorkspaceUsable()) return
    closeHeaderMenus()
    openLogin('/pages/index/index')
  }

  /** The answer can take long: who is on another page by then wants something else. */
  async function mayBringIn(what: 'import' | 'network') {
    return ensureWorkspaceUsable() && (await authorizeTeamAction(what)) && isOnTop.value
  }

  async function importFiles() {
    if (!(await mayBringIn('import'))) return
    closeHeaderMenus()
    void navigateOnce('/pages/export/index')
  }

  async function importLink() {
    if (!(await mayBringIn('network'))) return
    closeHeaderMenus()
    if (userInfo.isLogin) void network.value?.open()
    else requestHomeLogin()
  }

  function openSpaceSwitcher() {
    // The sheet itself then says what has gone wrong, and tries again.
    const hasFailed = workspaceBoot.status === 'failed' && userInfo.isLogin
    if (!hasFailed && !ensureWorkspaceUsable()) return
    if (!userInfo.isLogin) {
      requestHomeLogin()
      return
    }
    closeHeaderMenus()
    spaces.value?.open(!hasFailed)
    if (hasFailed) void spaces.value?.initializeEntry()
  }

  return {
    isCreateMenuOpen,
    closeHeaderMenus,
    toggleCreateMenu,
    requestHomeLogin,
    importFiles,
    importLink,
    openSpaceSwitcher,
  }
}
