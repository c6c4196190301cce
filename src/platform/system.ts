export interface SystemInfo {
  /** Insets that the phone's own bars and edges cover, in px. */
  safeAreaTop: number
  safeAreaBottom: number
  statusBarHeight: number
  screenWidth: number
  screenHeight: number
  windowWidth: number
  windowHeight: number
  platform: 'android'
  osName: string
  osVersion: string
  /** The system's language tag, such as "ja-JP". */
  osLanguage: string
  language: string
  deviceBrand: string
  deviceModel: string
  deviceType: string
  /** Browsers give none: always "". */
  deviceId: string
  appVersion: string
}

/** Read at once, anew at every call. */
export function systemInfo(): SystemInfo {
  return {
    safeAreaTop: 0,
    safeAreaBottom: 0,
    statusBarHeight: 0,
    screenWidth: screen.width,
    screenHeight: screen.height,
    windowWidth: innerWidth,
    windowHeight: innerHeight,
    platform: 'android',
    osName: '',
    osVersion: '',
    osLanguage: navigator.language,
    language: navigator.language,
    deviceBrand: '',
    deviceModel: '',
    deviceType: 'phone',
    deviceId: '',
    appVersion: '2.3.4',
  }
}

/** UTC minus local time in minutes: -480 for UTC+8. */
export function timezoneOffset(): number {
  return new Date().getTimezoneOffset()
}
