/** It runs in a window of its own, not in a tab. */
export const isInstalled = () => matchMedia('(display-mode: standalone)').matches
