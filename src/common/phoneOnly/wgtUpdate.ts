/*
 * Brings a newer resource package onto the phone in the background: download, check, a second
 * question to the service, install. `installPackageRelease` lets one run go at a time and skips
 * what was already installed since the app started; `install` takes the steps in order and shows
 * each in the shared reactive `wgtUpdateState`. A step that throws ends in 'failed' and the result
 * false. The path is stored before the download begins, so that a later run finds what a killed
 * app left behind.
 */
import { reactive } from 'vue'
import { asFailure } from '@/platform/failure'
import { deleteFile, fileDigest, fileSize, userDataDir } from '@/platform/files/files'
import { download } from '@/platform/http/download'
import { logFor } from '@/platform/log'
import { installPackage } from '@/platform/plugins/installer'
import { removeStorage, writeStorage } from '@/platform/storage'
import {
  evaluateRelease,
  fetchLatestVersion,
  type InstallFacts,
  type PackageRelease,
} from '../update/latestRelease'
import { storedText } from '../storedText'
import { compareVersions } from '../update/versions'

const { log, warn } = logFor('common/wgtUpdate', '[WgtUpdate]')

export const wgtUpdateState = reactive<{
  status: 'idle' | 'downloading' | 'verifying' | 'installing' | 'ready' | 'failed'
  version: string
  /** In percent. */
  progress: number
  error: string
}>({ status: 'idle', version: '', progress: 0, error: '' })

/** Names the file of a package under way, so that the next one can tidy up after a killed app. */
const pathKey = 'appWgtDownloadPath'
const pathStart = `${userDataDir}/voxiny-wgt-`

let packageInstallTask: Promise<boolean> | undefined
/**
 * Kept in memory only, for a package that is installed but not yet in effect. The empty owner
 * matches no installation, as a real key contains "|".
 */
let installedPackage = { owner: '', version: '' }

/**
 * Fetches a resource package, checks it and installs it behind the user's work; it takes effect at
 * the next start. Resolves with false when that failed. `isCurrent` tells whether the package is
 * still for this installation, region and service.
 */
export async function installPackageRelease(
  release: PackageRelease,
  facts: InstallFacts,
  isCurrent: () => boolean,
): Promise<boolean> {
  // An app that can't take such packages has nothing to do, which counts as success.
  if (!facts.supportsWgt) return true
  // With 1.4.2 installed, an offer of 1.4.1 or 1.4.2 is passed over, 1.4.3 is not.
  const isInstalled =
    installedPackage.owner === installOwnerKey(facts) &&
    compareVersions(installedPackage.version, release.version) >= 0
  if (!packageInstallTask && isInstalled) return true
  // Whoever asks during a run gets the result of that run. Clearing the task at its end lets the
  // next check try again after a failure.
  packageInstallTask ??= install(release, facts, isCurrent).finally(() => {
    packageInstallTask = undefined
  })
  return packageInstallTask
}

function installOwnerKey(facts: InstallFacts): string {
  const { appId, platform, channel, appVersion, appVersionCode } = facts
  const runtime = [facts.runtimeVersion, facts.compilerRuleVersion]
  return [appId, platform, channel, appVersion, appVersionCode, ...runtime].join('|')
}

async function install(release: PackageRelease, facts: InstallFacts, isCurrent: () => boolean) {
  const { version } = release
  const path = `${pathStart}${Date.now()}.wgt`
  try {
    // The leftover goes first: the new path is about to overwrite the only note of where it is.
    deletePackageFile(storedText(pathKey))
    // Checked before the state changes, so a package that is out of date by now leaves no trace on
    // the screen.
    if (!isCurrent()) return true
    writeStorage(pathKey, path)
    Object.assign(wgtUpdateState, { status: 'downloading', version, progress: 0, error: '' })
    await fetchPackage(release, path)
    if (!isCurrent()) throw new Error('WGT context changed during download')

    wgtUpdateState.status = 'verifying'
    await checkContents(release, path)
    // A withdrawn package is no failure: the state goes back to idle and the caller hears true.
    if (!(await isStillOffered(release, facts, isCurrent))) {
      Object.assign(wgtUpdateState, { status: 'idle', version: '', progress: 0 })
      return true
    }

    wgtUpdateState.status = 'installing'
    await installPackage(path)
    installedPackage = { owner: installOwnerKey(facts), version }
    Object.assign(wgtUpdateState, { status: 'ready', progress: 100 })
    log('已安装；发行包将在下次启动生效', version)
    return true
  } catch (reason) {
    const error = asFailure(reason).errMsg
    Object.assign(wgtUpdateState, { status: 'failed', error })
    warn('后台更新失败，下次检查重试', error)
    return false
  } finally {
    // Runs after success, failure and early return alike; the note in storage goes only after its
    // file.
    deletePackageFile(path)
    removeStorage(pathKey)
  }
}

async function fetchPackage({ url }: PackageRelease, path: string) {
  const end = await download({
    url,
    path,
    onProgress: ({ percent }) => (wgtUpdateState.progress = percent),
  })
  if (!end.answered) throw new Error(end.errMsg)
  if (end.statusCode !== 200) throw new Error(`WGT HTTP ${end.statusCode}`)
}

async function checkContents({ sha256, size }: PackageRelease, path: string) {
  // The size is compared first, so a file that was cut short is refused without computing its
  // digest.
  const isWhole = fileSize(path) === size && (await fileDigest(path)) === sha256
  if (!isWhole) throw new Error('WGT SHA256/size mismatch')
}

/** The service may have withdrawn or replaced the package while it was on its way. */
async function isStillOffered(
  release: PackageRelease,
  facts: InstallFacts,
  isCurrent: () => boolean,
) {
  const contextChanged = 'WGT context changed before installation'
  // Asked both before and after the request, because the region or service may change while the
  // answer is on its way.
  if (!isCurrent()) throw new Error(contextChanged)
  const answer = await fetchLatestVersion(facts)
  if (!isCurrent()) throw new Error(contextChanged)
  if (answer.code !== 200) throw new Error('WGT release recheck failed')
  const check = evaluateRelease(answer.data, facts)
  if (check.kind === 'invalid') throw new Error(`WGT release recheck invalid: ${check.reason}`)
  return (
    check.kind === 'wgt' &&
    check.release.version === release.version &&
    check.release.sha256 === release.sha256 &&
    check.release.size === release.size
  )
}

/** A stored path is only trusted when it names a package. */
function deletePackageFile(path: string) {
  if (path.startsWith(pathStart) && path.endsWith('.wgt')) deleteFile(path)
}
