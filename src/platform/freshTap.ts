import { showActionSheet } from './surfaces/actionSheet'
import { systemText } from './systemTexts'
import type { Text } from '@/texts'

/**
 * Browsers open pickers and tabs only soon after a tap. When the caller took too long, the user taps
 * again; false when they would rather not.
 */
export async function isTapFresh(): Promise<boolean> {
  if (navigator.userActivation.isActive) return true
  const sheet = showActionSheet({ items: [systemText(goOn)] })
  return (await sheet.picked) === 0
}

const goOn: Text = ['继续', '繼續', 'Continue', '続ける']
