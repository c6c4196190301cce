import { asFailure } from './failure'
import { afterTap } from './freshTap'
import { logFor } from './log'
import { copyLabel } from './surfaces/labels'

const { warn } = logFor('platform/clipboard')

/** Whether the text is on the clipboard now. */
export async function writeClipboard(text: string): Promise<boolean> {
  return (await afterTap(copyLabel, () => write(text))) ?? false
}

async function write(text: string) {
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
