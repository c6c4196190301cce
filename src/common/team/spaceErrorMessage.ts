/*
 * Turns whatever was thrown on the way into a space into one sentence in the app's language, and
 * shows it as a toast if there is one.
 */
import { currentLocale } from '../i18n'
import { selectHomeTexts } from '../i18n/homeTexts'
import { showAppToast } from '../toast'
import { SpaceError, spaceFailureOf } from './spaceError'
import { selectSpaceSheetTexts } from './spaceSheetTexts'
import { selectTeamAccessShortTexts } from './teamAccessTexts'

/** "" when there is nothing to tell: the user has gone on, or waits already. */
export function spaceErrorMessage(reason: unknown, otherwise?: string): string {
  const home = selectHomeTexts(currentLocale())
  const sheet = selectSpaceSheetTexts(currentLocale())
  const kind = spaceFailureOf(reason)
  switch (kind) {
    case 'stale':
    case 'busy':
      return ''
    case 'login':
    case 'offline':
      // The kind is also the key of its text, so the two must keep the same name.
      return home[kind]
    case 'forbidden':
    case 'recording':
    case 'createdSwitchFailed':
    case 'avatarFormat':
      return sheet[kind]
    case 'disabled':
      return selectTeamAccessShortTexts(currentLocale()).disabled
    case 'avatar':
      return sheet.avatarFailed
    default:
      // The service's own words come first, then the caller's, then the general sentence. Anything
      // that is not a SpaceError counts as 'failed' and has no detail.
      return (reason instanceof SpaceError && reason.detail) || otherwise || sheet.failed
  }
}

/** `otherwise` is for what went wrong without a reason. */
export function showSpaceError(reason: unknown, otherwise?: string) {
  const title = spaceErrorMessage(reason, otherwise)
  if (title) showAppToast({ title })
}
