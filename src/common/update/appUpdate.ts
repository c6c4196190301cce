import { logFor } from '@/platform/log'
import { readStorage, writeStorage } from '@/platform/storage'
import { currentLocale, translate } from '../i18n'
import { inLocale, section } from '../i18n/catalogue'
import { finiteNumberOr } from '../json'
import {
  evaluateRelease,
  fetchLatestVersion,
  readInstallFacts,
  type InstallFacts,
  type PackageRelease,
  type ReleaseCheck,
} from './latestRelease'
import { showAppToast } from '../toast'
import { installPackageRelease } from '../phoneOnly/wgtUpdate'

const { warn } = logFor('common/appUpdate', '[AppUpdate]')

const timeBetweenChecks = 300_000
const timeBetweenPrompts = 86_400_000

let versionCheckBusy = false
/** The installation that the last automatic check asked for; "" when the next one is due at once. */
let lastCheckFacts = ''
/** By a clock that never jumps, unlike the time of day. */
let lastCheckAt = 0

export interface CheckOptions {
  /** The user asked: only a whole new app is of interest, and at once. */
  manual?: boolean
  /** Only a resource package, which needs no word to the user. */
  packageOnly?: boolean
}

/** Asks the service for something newer, and starts to install a resource package. Never fails. */
export async function checkInPlaceUpdate({
  manual,
  packageOnly,
}: CheckOptions): Promise<ReleaseCheck> {
  if (versionCheckBusy) return skipped
  const facts = readInstallFacts()
  const identity = JSON.stringify(facts)
  const isAutomatic = !manual && !packageOnly
  const isRecent =
    identity === lastCheckFacts && performance.now() - lastCheckAt < timeBetweenChecks
  if ((packageOnly && !facts.supportsWgt) || (isAutomatic && isRecent)) return skipped

  versionCheckBusy = true
  try {
    const isCurrent = () => JSON.stringify(readInstallFacts()) === identity
    const sent = manual ? { ...facts, supportsWgt: false } : facts
    const answer = await fetchLatestVersion(sent)
    if (!isCurrent()) return skipped
    if (answer.code !== 200) return failed
    const check = evaluateRelease(answer.data, sent)
    if (check.kind === 'invalid') {
      warn('忽略无效更新', check.reason)
      return check
    }
    if (isAutomatic) [lastCheckFacts, lastCheckAt] = [identity, performance.now()]
    if (check.kind === 'wgt') void installBehind(check.release, facts, isCurrent)
    return check
  } catch (reason) {
    warn('检查更新失败', reason)
    return failed
  } finally {
    versionCheckBusy = false
  }
}

/** After a failure, the next automatic check needs not wait. */
async function installBehind(
  release: PackageRelease,
  facts: InstallFacts,
  isCurrent: () => boolean,
) {
  const isDone = await installPackageRelease(release, facts, isCurrent)
  if (!isDone && lastCheckFacts === JSON.stringify(facts)) lastCheckFacts = ''
}

const skipped: ReleaseCheck = { kind: 'skipped' }
const failed: ReleaseCheck = { kind: 'error' }

/** What the update dialog shows. */
export interface UpdatePrompt {
  isShow: boolean
  version_code: string
  title: string
  changelog: string
  /** 1 = the user can't put it off. */
  is_force: number
  platform: string
  apk_download_url: string
  apkDownloadState: 'idle' | 'downloading' | 'complete' | 'failed'
}

interface PromptRun {
  manual: boolean
  done: Promise<void>
}

let running: PromptRun | undefined
let queued: Promise<void> | undefined

/**
 * Finds out whether there is an update and opens the dialog when it is due; an update that the user
 * put off comes back after a day. `prepare` brings the state up to date first. One run at a time: a
 * user who asks during an automatic one gets the next.
 */
export function runUpdatePrompt(
  manual: boolean,
  state: UpdatePrompt,
  prepare: () => void,
): Promise<void> {
  if (running && manual && !running.manual) {
    queued ??= running.done.then(() => {
      queued = undefined
      return runUpdatePrompt(true, state, prepare)
    })
    return queued
  }
  running ??= {
    manual,
    done: decide(manual, state, prepare).finally(() => (running = undefined)),
  }
  return running.done
}

async function decide(manual: boolean, state: UpdatePrompt, prepare: () => void) {
  try {
    const isRecent = wasRecentlyShown()
    prepare()
    if (isUpdateOnPhone(state)) {
      if (!manual && state.is_force !== 1 && isRecent) return
      state.isShow = true
      if (!manual && state.is_force !== 1) noteUpdatePrompt()
      return
    }
    const check = await checkInPlaceUpdate({ manual })
    // The user can start the download from the open dialog meanwhile.
    if (isUpdateOnPhone(state)) return
    showResult(check, manual, isRecent, state)
  } catch (reason) {
    warn('展示更新结果失败', reason)
    if (manual) tellFailure()
  }
}

/** Or on its way there. */
export function isUpdateOnPhone({ apkDownloadState }: UpdatePrompt): boolean {
  return apkDownloadState === 'downloading' || apkDownloadState === 'complete'
}

function showResult(check: ReleaseCheck, manual: boolean, isRecent: boolean, state: UpdatePrompt) {
  switch (check.kind) {
    case 'app': {
      const { version, title, changelog, force, platform, apkUrl } = check.release
      const is_force = force ? 1 : 0
      const release = { version_code: version, title, changelog, is_force, platform }
      Object.assign(state, release, { apk_download_url: apkUrl })
      if (!manual && !force && isRecent) return
      state.isShow = true
      noteUpdatePrompt()
      return
    }
    case 'wgt':
    case 'none':
      state.isShow = false
      if (manual) showAppToast({ title: translate('store.app.latestVersion'), duration: 2500 })
      return
    default:
      if (manual) tellFailure()
  }
}

function wasRecentlyShown(): boolean {
  const age = Date.now() - finiteNumberOr(readStorage('upgradeTimestamp'))
  // Below 0, the clock was wrong then or is now.
  return age >= 0 && age < timeBetweenPrompts
}

/** From now on, an update that isn't forced leaves the user alone for a day. */
export function noteUpdatePrompt() {
  writeStorage('upgradeTimestamp', Date.now())
}

function tellFailure() {
  showAppToast({ title: inLocale(texts, currentLocale()).checkFailed })
}

const texts = section({
  checkFailed: [
    '检查更新失败，请稍后重试',
    '檢查更新失敗，請稍後重試',
    'Could not check for updates. Please try again later.',
    '更新を確認できませんでした。しばらくしてから再試行してください。',
  ],
})
