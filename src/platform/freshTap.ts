import { showActionSheet } from './surfaces/actionSheet'
import { systemText, type SystemText } from './systemTexts'

/**
 * Browsers open pickers and tabs only soon after a tap. When the caller took too long, the user taps
 * again; false when they would rather not.
 */
export async function isTapFresh(): Promise<boolean> {
  if (navigator.userActivation.isActive) return true
  const sheet = showActionSheet({ items: [systemText(goOn)] })
  return (await sheet.picked) === 0
}

const goOn: SystemText = {
  'zh-CN': '继续',
  'zh-TW': '繼續',
  'en-US': 'Continue',
  'ja-JP': '続ける',
}
