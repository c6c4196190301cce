/*
 * Carries out the taps on the home page: switching tabs, opening pages, logging in, creating
 * things and changing the space. Actions that need the workspace first ask the guard built from
 * the spaces sheet, and a refusal ends them there. They share a flag that holds back further
 * navigation and the open state of the create menu. The page has to call `shown` when it is in
 * front again, because a successful navigation leaves the flag set.
 */
import { ref, type Ref } from 'vue'
import { openLogin } from '@/common/account/loginHost'
import { openRecordingPage } from '@/common/records/recordingEntry'
import { authorizeTeamAction } from '@/common/team/teamAccess'
import type UniNetwork from '@/components/uni-network/uni-network.vue'
import { hideKeyboard } from '@/platform/keyboard'
import { openPage } from '@/platform/pages/pages'
import { userInfo } from '@/store/userInfo'
import { workspaceBoot } from '@/store/workspaceSession'
import type { CreateEntry } from '../components/create-menu.vue'
import type { TabbarKey } from '../components/tabbarSlots'
import { selectWorkspaceTab, type WorkspaceTabState } from '../homeState'
import { createSpaceGuard, type SpacesSheet } from './spaceGuard'

interface HomeParts {
  tabs: WorkspaceTabState
  spaces: SpacesSheet
  network: Readonly<Ref<InstanceType<typeof UniNetwork> | null>>
  isVisible: Readonly<Ref<boolean>>
}

/** What the user can do on the home page beyond one pane. */
export function useHomeActions({ tabs, spaces, network }: HomeParts) {
  const ensureWorkspaceUsable = createSpaceGuard(spaces)
  const isCreateMenuOpen = ref(false)
  let isNavigating = false

  async function navigateOnce(url: string) {
    if (isNavigating || !ensureWorkspaceUsable()) return
    isNavigating = true
    // Only a failed opening frees the flag here. After a successful one it stays set, so a second
    // tap can't open the page twice.
    if (!(await openPage(url))) isNavigating = false
  }

  /** The page is back in front: nothing is on its way any more. */
  function shown() {
    isNavigating = false
  }

  function closeHeaderMenus() {
    spaces.value?.close()
    isCreateMenuOpen.value = false
  }

  function toggleCreateMenu() {
    if (ensureWorkspaceUsable()) isCreateMenuOpen.value = !isCreateMenuOpen.value
  }

  function handleTabSelect(key: TabbarKey) {
    hideKeyboard()
    closeHeaderMenus()
    // 'record' isn't a pane: it leaves the page, so the selected tab stays as it was.
    if (key === 'record') {
      if (!isNavigating && ensureWorkspaceUsable()) openRecordingPage()
    } else selectWorkspaceTab(tabs, key)
  }

  function requestHomeLogin() {
    if (!ensureWorkspaceUsable()) return
    closeHeaderMenus()
    openLogin('/pages/index/index')
  }

  async function runCreateEntry(entry: CreateEntry) {
    if (entry === 'desktop') return closeHeaderMenus()
    // The menu closes only after permission is given; a refusal leaves it open.
    if (!ensureWorkspaceUsable() || !(await authorizeTeamAction(entry))) return
    closeHeaderMenus()
    if (entry === 'import') void navigateOnce('/pages/export/index')
    else if (userInfo.isLogin) void network.value?.open()
    else requestHomeLogin()
  }

  function openSpaceSwitcher() {
    // A logged-in user whose workspace failed to start skips the guard, so the sheet can open and
    // `initializeEntry` can run.
    const hasFailed = workspaceBoot.status === 'failed' && userInfo.isLogin
    if (!hasFailed && !ensureWorkspaceUsable()) return
    if (!userInfo.isLogin) return requestHomeLogin()
    closeHeaderMenus()
    spaces.value?.open(!hasFailed)
    if (hasFailed) void spaces.value?.initializeEntry()
  }

  return {
    ensureWorkspaceUsable,
    isCreateMenuOpen,
    navigateOnce,
    shown,
    closeHeaderMenus,
    toggleCreateMenu,
    handleTabSelect,
    requestHomeLogin,
    runCreateEntry,
    openSpaceSwitcher,
  }
}
