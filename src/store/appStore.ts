import { reactive } from 'vue'
import { systemInfo } from '@/platform/system'

/** Facts of the phone and its window, in px. */
export const appState = reactive({
  areaBottom: 0,
  statusBarHeight: 0,
  /** The screen's height, not the window's. */
  windowHeight: 0,
  screenWidth: 0,
  screenHeight: 0,
  version: '1.0.0',
  model: '',
  deviceType: '',
  deviceId: '',
  isAppInBackground: false,
  isListScrollFlag: true,
  listRefreshSuppressUntil: 0,
})

export function readDeviceFacts() {
  const phone = systemInfo()
  appState.areaBottom = phone.safeAreaBottom
  appState.statusBarHeight = phone.statusBarHeight
  appState.windowHeight = phone.screenHeight
  appState.screenWidth = phone.screenWidth
  appState.screenHeight = phone.screenHeight
  appState.version = phone.appVersion
  appState.model = phone.deviceModel
  appState.deviceType = phone.deviceType
  appState.deviceId = phone.deviceId
}

export function setAppInBackground(hidden: boolean) {
  appState.isAppInBackground = hidden
}

/** Switches that hold for the whole service. */
export function loadPublicInfo() {}

/** The languages that the service recognises. */
export function fetchAudioLanguages() {}

export function loadRemoteConfig() {}
