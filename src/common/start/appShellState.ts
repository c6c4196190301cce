import { reactive } from 'vue'

/** What the start of the app, its links and its onboarding know of each other. */
export const appShell = reactive({
  /** The link by which the app was opened or brought forward, until it is read. */
  pendingLaunchUrl: '',
  /** The last link handled while the app is shown: the same one twice counts once. */
  lastHandledLink: '',
  appVisible: false,
  onboardingOpened: false,
  /** This show found files shared in from another app. */
  sharedImportStarted: false,
})
