import { reactive, shallowRef } from 'vue'
import { hostFor } from '@/common/hosts'
import {
  coerceBoolean,
  finiteNumberOr,
  jsonField,
  recordOf,
  trimmedStringList,
} from '@/common/json'
import { snapshotForLog } from '@/common/httpLog/logSnapshot'
import { latestRun } from '@/common/latestRun'
import { apiRequest } from '@/common/request'
import { applyTrackingOverrides } from '@/common/tracking/trackingSettings'
import { readLanguageOptions, type LanguageOption } from '@/common/types/languageOption'
import { request } from '@/platform/http/request'
import { logFor } from '@/platform/log'
import { readStorage, writeStorage } from '@/platform/storage'
import { systemInfo } from '@/platform/system'

const { log } = logFor('store/appStore')

/** Facts of the phone and its window, in px, and the flags of the remote configuration. */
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
  config: { isOnboardingLogin: false, isOnboardingSkip: false, onboardingSkipNumber: 1 },
})

/** Switches that hold for the whole service. */
export const publicInfo = reactive({
  /** Sites whose links the service can record from. */
  supported_network_platforms: ['tiktok', 'youtube', 'douyin'],
  /** The recording page lets the user choose the language that is recognised. */
  supported_transcript_languages_switch: false,
  /** The most files that one import takes. */
  import_limit_count: 5,
})

const languagesKey = 'audio_languages'

/**
 * The languages that the service recognises, the default one first. The phone keeps them for whoever
 * records offline; they are empty until they have been loaded once.
 */
export const audioLanguages = shallowRef<LanguageOption[]>(
  readLanguageOptions(readStorage(languagesKey)),
)

/** Each region has settings of its own. */
const latestOfRegion = () => latestRun(() => hostFor('api'))
const infoLoads = latestOfRegion()
const languageLoads = latestOfRegion()
const configLoads = latestOfRegion()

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

export async function loadPublicInfo() {
  const isCurrent = infoLoads.start()
  const answer = await apiRequest({ url: 'api/public/info', method: 'GET' })
  // It holds more than this app reads.
  log('publicInfo', snapshotForLog(answer).text)
  if (!isCurrent() || answer.code !== 200 || answer.data === null) return
  const platforms = jsonField(answer.data, 'supported_network_platforms')
  if (Array.isArray(platforms)) {
    publicInfo.supported_network_platforms = trimmedStringList(platforms)
  }
  publicInfo.supported_transcript_languages_switch = coerceBoolean(
    jsonField(answer.data, 'supported_transcript_languages_switch'),
  )
}

export async function fetchAudioLanguages() {
  const isCurrent = languageLoads.start()
  const answer = await apiRequest({ url: 'api/audio/languages', method: 'GET' })
  log(answer, '=====')
  if (isCurrent() && answer.code === 200 && Array.isArray(answer.data)) {
    audioLanguages.value = readLanguageOptions(answer.data)
    writeStorage(languagesKey, audioLanguages.value)
  }
}

/** Takes what a small file of the service changes for every installed app. */
export async function loadRemoteConfig() {
  const isCurrent = configLoads.start()
  const url = `${hostFor('remoteConfig')}?v=${Date.now()}`
  const answer = await request({ url, method: 'GET' })
  if (!answer.answered || answer.statusCode !== 200 || answer.data === null) return
  if (!isCurrent()) return
  applyTrackingOverrides(answer.data)
  const config = readRemoteFlags(answer.data)
  appState.config = config
  log(config, '=====')
}

/** What the remote configuration says of the onboarding. */
const readRemoteFlags = recordOf({
  isOnboardingLogin: coerceBoolean,
  isOnboardingSkip: coerceBoolean,
  onboardingSkipNumber: (value) => finiteNumberOr(value, 3),
})
