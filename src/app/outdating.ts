import { onScopeDispose, watch } from 'vue'
import { hostFor } from '@/common/hosts'
import { currentLocale } from '@/common/i18n'
import { isServiceAway } from '@/common/request'
import { privacyAuthorized } from '@/common/start/privacyGate'
import { todayDateKey } from '@/common/todos/todoPeriods'
import { outdate, whenOutdated, type Outdating } from '@/common/whenOutdated'
import { onNetworkChange } from '@/platform/network'
import { isConnected } from '@/platform/plugins/ts-networkInfo'
import { onScreenResize } from '@/platform/system'
import {
  fetchAudioLanguages,
  loadPublicInfo,
  loadRemoteConfig,
  readDeviceFacts,
} from '@/store/appStore'
import { checkLocalUpload } from '@/store/listStore'
import { translationLanguageOptions } from '@/store/recording/translationLanguages'
import { loadExampleRecords } from '@/store/userListStore'
import {
  refreshUser,
  renewLoginToken,
  repeatPushRegistration,
  updatePushClientId,
} from '@/store/userStore'
import { storedUserToken } from '@/store/workspaceSession'

let today = todayDateKey()
let midnightTimer = 0
/** In ms. Timers stand still while a computer sleeps, and midnight moves with the time zone. */
const lookAtDateEvery = 60_000

/** An app may stay open for weeks: what was read at its start is read again when it is old. */
export function watchForOutdating() {
  const sources: [Outdating, () => unknown][] = [
    ['login', storedUserToken],
    ['region', () => hostFor('api')],
    ['language', currentLocale],
  ]
  watch(
    sources.map(([, source]) => source),
    (now, before) =>
      outdate(...sources.flatMap(([event], at) => (now[at] === before[at] ? [] : event))),
  )
  keepUpToDate()
  waitForMidnight()
  waitForService()
}

/** A phone that sleeps misses midnight. */
export function comeBack() {
  outdate('return', ...newDay())
  waitForMidnight()
}

function waitForMidnight() {
  clearTimeout(midnightTimer)
  const midnight = new Date().setHours(24, 0, 0, 0)
  midnightTimer = setTimeout(
    () => {
      outdate(...newDay())
      waitForMidnight()
    },
    Math.min(midnight - Date.now(), lookAtDateEvery),
  )
}

/**
 * A service that is back tells nobody. It counts as back once in this time at most: where a single
 * request never gets an answer, all others must not be sent again and again.
 */
const lookEvery = 30_000

function waitForService() {
  let timer = 0
  const wait = () => {
    if (isServiceAway.value) timer ||= setTimeout(look, lookEvery)
  }
  const look = async () => {
    if (isServiceAway.value && isConnected()) await loadPublicInfo()
    timer = 0
    if (!isServiceAway.value) outdate('service')
    wait()
  }
  watch(isServiceAway, wait, { immediate: true })
  onScopeDispose(() => clearTimeout(timer))
}

function newDay(): Outdating[] {
  if (today === todayDateKey()) return []
  today = todayDateKey()
  return ['midnight']
}

/** What belongs to no screen. Pages see to their own. */
function keepUpToDate() {
  whenOutdated(['return', 'service'], () => {
    checkLocalUpload('check')
    repeatPushRegistration()
  })
  // They are loaded when somebody wants to choose one.
  whenOutdated(['region', 'language'], () => (translationLanguageOptions.value = []))
  whenOnline(['return', 'midnight'], refreshUser)
  whenOnline(['midnight'], renewLoginToken)
  whenOnline(['language'], updatePushClientId)
  whenOnline(['login', 'region', 'language', 'service'], loadExampleRecords)
  whenOnline(['midnight', 'region', 'language', 'service'], fetchAudioLanguages)
  whenOnline(['midnight', 'region', 'service'], loadPublicInfo)
  whenOnline(['midnight', 'region'], loadRemoteConfig)
  onScopeDispose(onNetworkChange(runDue))
  onScopeDispose(onScreenResize(readDeviceFacts))
}

const due = new Set<() => unknown>()

/** Without a network, it waits for one. Before the consent nothing was read. */
function whenOnline(events: readonly Outdating[], run: () => unknown) {
  whenOutdated(events, () => {
    if (!privacyAuthorized.value) return
    due.add(run)
    runDue()
  })
}

function runDue() {
  if (!isConnected()) return
  due.forEach((run) => void run())
  due.clear()
}
