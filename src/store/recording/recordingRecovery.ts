/** Saves a recording that a crash left behind. */
export function recoverStaleRecording(_source: 'app_onLaunch' | 'app_onShow') {}
