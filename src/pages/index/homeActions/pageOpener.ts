import { openPage } from '@/platform/pages/pages'

/** Opens one page at a time: a second tap while it opens does nothing. */
export function createPageOpener(ensureWorkspaceUsable: () => boolean) {
  let isOpening = false

  /** For a page that waits for the space itself. */
  async function openOnce(url: string) {
    if (isOpening) return
    isOpening = true
    if (!(await openPage(url))) isOpening = false
  }

  async function navigateOnce(url: string) {
    if (!isOpening && ensureWorkspaceUsable()) await openOnce(url)
  }

  return {
    openOnce,
    navigateOnce,
    isNavigating: () => isOpening,
    /** For the page that comes back to the front. */
    returned: () => void (isOpening = false),
  }
}
