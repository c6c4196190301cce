import { showActionSheet } from './surfaces/actionSheet'
import { systemText } from './systemTexts'
import type { Text } from '@/texts'

/**
 * Browsers open pickers and share sheets only soon after a tap. When the caller took too long, the user
 * taps again; false when they would rather not.
 */
export async function isTapFresh(): Promise<boolean> {
  return navigator.userActivation.isActive || tapAgain(goOn)
}

/**
 * For tabs and the clipboard. In Safari, a tap no longer counts for them once the app has waited for
 * something, and only their refusal tells: then the user taps again. Undefined when they would rather not.
 */
export async function afterTap(
  label: Text,
  act: () => boolean | Promise<boolean>,
): Promise<boolean | undefined> {
  if (await act()) return true
  return (await tapAgain(label)) ? act() : undefined
}

async function tapAgain(label: Text) {
  const sheet = showActionSheet({ items: [systemText(label)] })
  return (await sheet.picked) === 0
}

const goOn: Text = ['继续', '繼續', 'Continue', '続ける']
