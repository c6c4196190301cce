import { name, version } from '../../package.json'
import { device, type Device } from './device'

export interface SystemInfo extends Device {
  /** Insets that the phone's own bars and edges cover, in px. */
  safeAreaTop: number
  safeAreaBottom: number
  statusBarHeight: number
  /** The screen is what the browser gives to the app, in a wide window the column in its middle. */
  screenWidth: number
  screenHeight: number
  windowWidth: number
  windowHeight: number
  platform: 'android'
  /** The system's language tag, such as "ja-JP". */
  osLanguage: string
  language: string
  /** Browsers give none: always "". */
  deviceId: string
  appVersion: string
}

/** Read at once, anew at every call. */
export function systemInfo(): SystemInfo {
  const width = Math.min(innerWidth, 750)
  const safeAreaTop = insetOf('--safe-area-top')
  return {
    ...device,
    safeAreaTop,
    safeAreaBottom: insetOf('--safe-area-bottom'),
    statusBarHeight: safeAreaTop,
    screenWidth: width,
    screenHeight: innerHeight,
    windowWidth: width,
    windowHeight: innerHeight,
    platform: 'android',
    osLanguage: navigator.language,
    language: navigator.language,
    deviceId: '',
    appVersion: version,
  }
}

/** A phone is turned or unfolded, a window made larger. The answer ends it. */
export function onScreenResize(run: () => void): () => void {
  addEventListener('resize', run)
  return () => removeEventListener('resize', run)
}

export interface AppInfo {
  appId: string
  /** The store that the build is for, such as "google"; "" for none. */
  channel: string
  appVersion: string
  appVersionCode: string
  /** Of a resource package installed over the app. Browsers have none, nor a runtime for it. */
  packageVersion: string
  runtimeVersion: string
  /** -1 for none. */
  compilerRuleVersion: number
}

export function appInfo(): AppInfo {
  return {
    appId: name,
    channel: import.meta.env.VITE_CHANNEL ?? '',
    appVersion: version,
    appVersionCode: '175',
    packageVersion: '',
    runtimeVersion: '',
    compilerRuleVersion: -1,
  }
}

/** UTC minus local time in minutes: -480 for UTC+8. */
export function timezoneOffset(): number {
  return new Date().getTimezoneOffset()
}

function insetOf(property: string): number {
  return parseFloat(getComputedStyle(document.documentElement).getPropertyValue(property)) || 0
}
