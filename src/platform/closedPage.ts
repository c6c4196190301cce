import { systemLocale } from './systemTexts'

/**
 * The page that follows the app. It goes back to where the user came from, or offers to open the app
 * again.
 */
export const closedPage = () => `/static/closed.html#${systemLocale()}`
