import { watch } from 'vue'
import { hostFor } from '@/common/hosts'
import { currentLocale } from '@/common/i18n'
import { serviceReturns } from '@/common/request'
import { todayDateKey } from '@/common/todos/todoPeriods'
import { outdate, whenOutdated, type Outdating } from '@/common/whenOutdated'
import { onNetworkChange } from '@/platform/network'
import { isConnected } from '@/platform/plugins/ts-networkInfo'
import { fetchAudioLanguages, loadPublicInfo, loadRemoteConfig } from '@/store/appStore'
import { checkLocalUpload } from '@/store/listStore'
import { loadExampleRecords } from '@/store/userListStore'
import { renewLoginToken, repeatPushRegistration, updatePushClientId } from '@/store/userStore'
import { storedUserToken } from '@/store/workspaceSession'

let today = todayDateKey()
let midnightTimer = 0

/** An app may stay open for weeks: what was read at its start is read again when it is old. */
export function watchForOutdating() {
  const sources: [Outdating, () => unknown][] = [
    ['login', storedUserToken],
    ['region', () => hostFor('api')],
    ['language', currentLocale],
    ['service', () => serviceReturns.value],
  ]
  watch(
    sources.map(([, source]) => source),
    (now, before) =>
      outdate(...sources.flatMap(([event], at) => (now[at] === before[at] ? [] : event))),
  )
  waitForMidnight()
}

/** A phone that sleeps misses midnight. */
export function comeBack() {
  outdate('return', ...newDay())
  waitForMidnight()
}

function waitForMidnight() {
  clearTimeout(midnightTimer)
  const midnight = new Date().setHours(24, 0, 0, 0)
  midnightTimer = setTimeout(() => {
    outdate(...newDay())
    waitForMidnight()
  }, midnight - Date.now())
}

function newDay(): Outdating[] {
  if (today === todayDateKey()) return []
  today = todayDateKey()
  return ['midnight']
}

/** What belongs to no screen. Pages see to their own. */
export function keepUpToDate() {
  whenOutdated(['return', 'service'], () => {
    checkLocalUpload('check')
    repeatPushRegistration()
  })
  whenOnline(['midnight'], () => void renewLoginToken())
  whenOnline(['language'], () => void updatePushClientId())
  whenOnline(['login', 'region', 'language'], () => void loadExampleRecords())
  whenOnline(['region', 'language'], () => void fetchAudioLanguages())
  whenOnline(['region'], () => {
    void loadPublicInfo()
    void loadRemoteConfig()
  })
}

/** Without a network, it waits for one. */
function whenOnline(events: readonly Outdating[], run: () => void) {
  let isDue = false
  const runIfPossible = () => {
    if (isDue && isConnected()) {
      isDue = false
      run()
    }
  }
  whenOutdated(events, () => {
    isDue = true
    runIfPossible()
  })
  onNetworkChange(runIfPossible)
}
