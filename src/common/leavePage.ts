import { closePages, restartAt } from '@/platform/pages/pages'

/** Back to the page below or, where a link has opened this one, to the home page. */
export async function leavePage() {
  if (!(await closePages())) await restartAt('/pages/index/index')
}
