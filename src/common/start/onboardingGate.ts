import { ref } from 'vue'
import { isTopPage, openPage } from '@/platform/pages/pages'
import { peekLaunchScheme } from '@/platform/plugins/ts-desktop'
import { readStorage, writeStorage } from '@/platform/storage'
import { storedUserToken } from '@/store/workspaceSession'
import { appShell } from './appShellState'
import { readEntryLink } from './entryLinks'
import { privacyAuthorized } from './privacyGate'
import { storedText } from '../storedText'

const doneKey = 'onboarding_v1_done'

/** True once it is decided whether the onboarding page opens: the home page waits for that. */
export const onboardingChecked = ref(false)

export function markOnboardingDone() {
  writeStorage(doneKey, true)
}

/**
 * Decides once per start. The onboarding page is for people who open the app for the first time and
 * for nothing else, so it can open only after the launch link was read.
 */
export function checkOnboardingGate(isOpeningAllowed: boolean) {
  const { appVisible, onboardingOpened } = appShell
  if (!appVisible || !privacyAuthorized.value || onboardingChecked.value || onboardingOpened) return
  const hasTask = appShell.sharedImportStarted || appShell.lastHandledLink !== ''
  if (!hasTask && readStorage(doneKey) !== true) {
    if (!storedUserToken() && !storedText('info')) {
      if (isOpeningAllowed) void openOnboarding()
      return
    }
    markOnboardingDone()
  }
  onboardingChecked.value = true
}

async function openOnboarding() {
  if (!isLaunchLinkPending() && isTopPage('pages/index/index')) {
    appShell.onboardingOpened = true
    await openPage('/pages/onboarding/index', { animation: 'none' })
  }
  onboardingChecked.value = true
}

function isLaunchLinkPending(): boolean {
  return readEntryLink(peekLaunchScheme()) !== undefined
}
