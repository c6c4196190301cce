import { takeLaunchLink } from '../launchLink'

export { peekLaunchLink as peekLaunchScheme } from '../launchLink'

/** The link that opened the app, or "". The first call takes it away. */
export const getLaunchScheme = takeLaunchLink

export function clearLaunchScheme() {
  takeLaunchLink()
}

/** Browsers have no home-screen widgets whose taps could be bound. */
export function refreshWidgetClickBindings(_imagesHost: string) {}
