import { systemLocale } from './systemTexts'

/**
 * The page that follows the app. It goes back to where the user came from, past the app's own entries
 * in the history below it, or offers to open the app again.
 */
export const closedPage = (entriesBelow = 0) =>
  `/static/closed.html#${systemLocale()}/${entriesBelow}`
