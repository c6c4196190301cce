/*
 * Picks the text for a failed load from the given copy; the empty error means that nothing went
 * wrong and yields an empty text.
 */
import type { HomeTexts } from '@/common/i18n/homeTexts'
import type { LoadError } from '@/common/contentLoad'

/** Why a list could not be loaded. */
export function loadErrorText(error: LoadError, copy: HomeTexts): string {
  switch (error) {
    case '':
      return ''
    case 'login':
      return copy.loginRequired
    case 'forbidden':
      return copy.noPermission
    case 'offline':
      return copy.offline
    case 'failed':
      return copy.loadFilesFailed
  }
}
