import { writeClipboard } from '@/platform/clipboard'
import { showNativeToast } from '@/platform/plugins/ts-app-toast'
import { showWait } from '@/platform/surfaces/loading'
import { showToast, type SystemToast } from '@/platform/surfaces/toast'
import { translate } from './i18n'

export interface ToastOptions extends SystemToast {
  success?: () => void
  complete?: () => void
}

/** Shows a short message. The phone's native toast has no icon; the system's toast stands in for it. */
export function showAppToast({ success, complete, ...toast }: ToastOptions) {
  const { title, duration = 1500, mask = false, position = 'center' } = toast
  if (!showNativeToast(title, duration, mask, position).success) {
    showToast({ ...toast, icon: toast.icon ?? 'none', duration, mask })
  }
  success?.()
  complete?.()
}

/** For work that nothing else on the screen tells of. The user can go on with the page. */
export function showAppWait<Result>(work: Promise<Result>): Promise<Result> {
  return showWait(translate('public.requestLoading'), work)
}

/** Copies the text and says so, with the title or else in general words. */
export async function copyToClipboard(text: string, title = '') {
  if (!text) return
  const copied = await writeClipboard(text)
  showAppToast({
    title: copied ? title || translate('utils.copySuccess') : translate('utils.copyFailed'),
  })
}
