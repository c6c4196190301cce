import { asFailure } from './failure'
import { logFor } from './log'

const { warn } = logFor('platform/clipboard')

/** Whether the text is on the clipboard now. Browsers allow it soon after a tap only. */
export async function writeClipboard(text: string): Promise<boolean> {
  try {
    await navigator.clipboard.writeText(text)
    return true
  } catch (reason) {
    warn('the browser refused to copy:', asFailure(reason).errMsg)
    return false
  }
}

/** The text on the clipboard; "" when there is none or the user lets nobody read it. */
export async function readClipboard(): Promise<string> {
  try {
    return await navigator.clipboard.readText()
  } catch (reason) {
    warn('the browser refused to paste:', asFailure(reason).errMsg)
    return ''
  }
}
