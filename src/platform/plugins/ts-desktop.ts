import { pinToHomeScreen } from '../homeScreen'
import { takeLaunchLink } from '../launchLink'

export { peekLaunchLink as peekLaunchScheme } from '../launchLink'

/** The link that opened the app, or "". The first call takes it away. */
export const getLaunchScheme = takeLaunchLink

export function clearLaunchScheme() {
  takeLaunchLink()
}

/** Browsers have no home-screen widgets whose taps could be bound. */
export function refreshWidgetClickBindings(_imagesHost: string) {}

interface PinOptions {
  /** The home screen has it. */
  success?: () => void
}

/** Asks for the recording widget, which in a browser is an entry of the app's icon. */
export function addWidget({ success }: PinOptions) {
  void pinToHomeScreen().then((isPinned) => isPinned && success?.())
}

/** The import widget is another entry of the same icon. */
export const addImportWidget = addWidget
