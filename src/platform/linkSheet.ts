import { writeClipboard } from './clipboard'
import { asFailure } from './failure'
import { isTapFresh } from './freshTap'
import { logFor } from './log'

const { warn } = logFor('platform/linkSheet')

export interface SharedLink {
  text: string
  url: string
}

/** Hands a link to another app. Where the browser has no share sheet, it goes to the clipboard. */
export async function shareLink({
  text,
  url,
}: SharedLink): Promise<'shared' | 'copied' | 'closed' | 'failed'> {
  if (!navigator.share) return (await writeClipboard(`${text}\n${url}`)) ? 'copied' : 'failed'
  try {
    if (!(await isTapFresh())) return 'closed'
    await navigator.share({ text, url })
    return 'shared'
  } catch (reason) {
    if (reason instanceof DOMException && reason.name === 'AbortError') return 'closed'
    warn('the link was not shared:', asFailure(reason).errMsg)
    return 'failed'
  }
}
