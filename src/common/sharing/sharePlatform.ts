import { writeClipboard } from '@/platform/clipboard'
import { download } from '@/platform/http/download'
import { shareLink } from '@/platform/linkSheet'
import { openAppURL } from '@/platform/opener'
import { hideLoading, showCancellable, showLoading } from '@/platform/surfaces/loading'
import { temporaryPath } from '@/platform/temporaryFiles'
import { translate } from '../i18n'
import type { MessageKey } from '../i18n/messages'
import { showAppToast } from '../toast'
import { trackClick } from '../tracking/tracking'

interface ShareToast {
  /** The service's own, in place of the text. */
  words?: string
  icon?: 'success'
  duration?: number
}

export type SharePlatform = ReturnType<typeof createSharePlatform>

/** What a share sheet asks of the phone. `exportFile` hands a file to another app. */
export function createSharePlatform(exportFile: (path: string) => void) {
  function toast(text: MessageKey, { words = '', icon, duration = 2000 }: ShareToast = {}) {
    showAppToast({ title: words || translate(text), icon, duration })
  }

  let hideSign = () => {}

  return {
    toast,
    exportFile,
    copy: writeClipboard,

    /** False when that failed; the user may also close the share sheet. */
    async share(url: string): Promise<boolean> {
      const end = await shareLink({ text: translate('menu.shareText'), url })
      if (end === 'copied') toast('utils.copySuccess')
      return end !== 'failed'
    },

    /** Whether an app or a tab opened. */
    open(url: string): Promise<boolean> {
      return new Promise((resolve) => openAppURL(url, resolve))
    },

    /** Gives the path of the file, or "" without one. */
    async download(url: string, name: string, signal: AbortSignal): Promise<string> {
      const result = await download({ url, path: temporaryPath(name), signal })
      return result.answered && result.statusCode === 200 ? result.path : ''
    },

    /** Without a text, the indicator goes. What can be cancelled locks no screen. */
    loading(text?: MessageKey, cancel?: () => void) {
      hideSign()
      hideSign = () => {}
      if (text && cancel) hideSign = showCancellable(translate(text), cancel)
      else if (text) showLoading({ title: translate(text) })
      else hideLoading()
    },

    track(name: string, page_model: number) {
      trackClick(name, { page_model })
    },
  }
}
