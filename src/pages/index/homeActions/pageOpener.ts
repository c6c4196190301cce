import { latestRun } from '@/common/latestRun'
import { openingPatience } from '@/platform/pages/opening'
import { openPage } from '@/platform/pages/pages'

/**
 * Opens one page at a time: a second tap while it opens does nothing. A page that takes long may never
 * come: then, others can be opened.
 */
export function createPageOpener(ensureWorkspaceUsable: () => boolean) {
  let isOpening = false
  const runs = latestRun()

  /** For a page that waits for the space itself. */
  async function openOnce(url: string) {
    if (isOpening) return
    isOpening = true
    const isLatest = runs.start()
    const opened = openPage(url)
    const timer = setTimeout(() => {
      if (isLatest()) isOpening = false
    }, openingPatience)
    const isOpen = await opened
    clearTimeout(timer)
    if (isLatest()) isOpening = isOpen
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
