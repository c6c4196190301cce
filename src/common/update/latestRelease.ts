/*
 * Collects what is installed, asks the service for something newer and reduces the answer to a
 * single ReleaseCheck. The facts drive both ends: they are sent with the request, and
 * evaluateRelease compares the answer with them again, so pass it the same object. The answer is
 * taken as unknown data, and each field is read and checked before it reaches a release. App
 * version and platform come first, then the package, whose faults matter only when there is no
 * newer app to offer.
 */
import { packageInstallerAvailable } from '@/platform/plugins/installer'
import { appInfo } from '@/platform/system'
import { isSecureAddress } from '@/platform/webAddress'
import { hostFor } from '../hosts'
import { isJsonObject, trimmedString, type JsonObject } from '../json'
import { apiRequest } from '../request'
import { compareVersions, isNumericVersion, numericVersionPrefix } from './versions'

/** What is installed, and which service is asked for something newer. */
export interface InstallFacts {
  appId: string
  platform: string
  channel: string
  appVersion: string
  appVersionCode: string
  /** Of the resource package, which can be newer than the app around it. */
  wgtVersion: string
  runtimeVersion: string
  compilerRuleVersion: number
  /** The phone can take a new resource package without a new app. */
  supportsWgt: boolean
  server: string
}

/** A whole new app. */
export interface AppRelease {
  version: string
  title: string
  changelog: string
  /** The old app is not to be used any more. */
  force: boolean
  platform: string
  apkUrl: string
}

/** The scripts and pages of the app, which the installed app takes over. */
export interface PackageRelease {
  version: string
  url: string
  /** In small hexadecimal digits. */
  sha256: string
  /** In bytes. */
  size: number
}

/**
 * `kind` tells which other field exists: `release` for an app or a package, `reason` for an
 * invalid answer, none for the rest.
 */
export type ReleaseCheck =
  | { kind: 'app'; release: AppRelease }
  | { kind: 'wgt'; release: PackageRelease }
  | { kind: 'invalid'; reason: string }
  | { kind: 'none' | 'skipped' | 'error' }

/**
 * The lowest runtime for which supportsWgt can be true. Groups compare as numbers, so "5.4" is
 * older than this.
 */
const oldestRuntime = '5.31'

export function readInstallFacts(): InstallFacts {
  const { packageVersion, ...app } = appInfo()
  // A suffix doesn't count: "5.31-beta" becomes "5.31" and reaches the minimum. Without a leading
  // number this is "", which isNumericVersion refuses below.
  const runtime = numericVersionPrefix(app.runtimeVersion)
  return {
    appId: app.appId,
    platform: 'android',
    channel: app.channel,
    appVersion: app.appVersion,
    appVersionCode: app.appVersionCode,
    wgtVersion: packageVersion || app.appVersion,
    runtimeVersion: app.runtimeVersion,
    compilerRuleVersion: app.compilerRuleVersion,
    supportsWgt:
      isNumericVersion(runtime) &&
      compareVersions(runtime, oldestRuntime) >= 0 &&
      packageInstallerAvailable() &&
      app.compilerRuleVersion >= 0,
    server: hostFor('api'),
  }
}

/**
 * Sends the facts as they are, with the suffix of the runtime version and the flag as "1" or "0".
 * The answer is not checked here; that is the work of evaluateRelease.
 */
export function fetchLatestVersion(facts: InstallFacts) {
  return apiRequest({
    url: 'api/version/latest',
    method: 'GET',
    header: { 'Cache-Control': 'no-cache' },
    data: {
      platform: facts.platform,
      app_id: facts.appId,
      channel: facts.channel,
      app_version: facts.appVersion,
      app_version_code: facts.appVersionCode,
      wgt_version: facts.wgtVersion,
      runtime_version: facts.runtimeVersion,
      compiler_rule_version: facts.compilerRuleVersion,
      supports_wgt: facts.supportsWgt ? '1' : '0',
    },
  })
}

/**
 * What the service offers to this installation. A package wins over an app that is no newer, unless
 * the app is forced; a package that makes no sense leaves the app.
 */
export function evaluateRelease(data: unknown, facts: InstallFacts): ReleaseCheck {
  if (!isJsonObject(data)) return invalid('Missing version response')
  const version = trimmedString(data.version_code)
  // The installed version is checked too, because compareVersions skips groups it can't read:
  // "2.x" against "2.0" would give 0 and pass for "nothing newer".
  if (!isNumericVersion(version) || !isNumericVersion(facts.appVersion)) {
    return invalid('Invalid app version')
  }
  if (trimmedString(data.platform) !== facts.platform) return invalid('Wrong app platform')

  const isNewer = compareVersions(version, facts.appVersion) > 0
  // Stays undefined unless the app is newer, so the steps below can use it as the sign that there
  // is an app to fall back on.
  const app = isNewer ? readAppRelease(data, version) : undefined
  const appOrNone: ReleaseCheck = app ? { kind: 'app', release: app } : { kind: 'none' }
  const { wgt } = data
  // Decided before the package is looked at: with a forced app, or on a phone that can't take
  // packages, even a malformed package changes nothing.
  if (app?.force || !facts.supportsWgt || wgt === null || wgt === undefined) return appOrNone

  // A faulty package must not hold back a newer app; its problem is reported only when there is
  // none.
  const appOr = (problem: string) => (app ? appOrNone : invalid(problem))
  if (!isJsonObject(wgt)) return appOr('Invalid WGT metadata')
  // Has to come before the comparisons below, since it also makes sure that the package versions
  // are numeric.
  const problem = mismatchOf(wgt, facts)
  if (problem) return appOr(problem)
  const offered = trimmedString(wgt.version)
  const isNewerThan = (installed: string) => compareVersions(offered, installed) > 0
  // It must beat both: an app installed later may be newer than the recorded package. Here 2.1
  // beats package 2.0.1 and app 2.0.
  const isNews = isNewerThan(facts.wgtVersion) && isNewerThan(facts.appVersion)
  if (!isNews || (app && compareVersions(offered, app.version) < 0)) return appOrNone
  // Address, hash and size are read last, so a package that is no news gives "none" or the app,
  // even when these are broken.
  const release = readPackageRelease(wgt, offered)
  return release ? { kind: 'wgt', release } : appOr('Invalid WGT URL, SHA256 or size')
}

function invalid(reason: string): ReleaseCheck {
  return { kind: 'invalid', reason }
}

/**
 * `version` is the trimmed and checked one from evaluateRelease. Only the number 1 forces; "1" or
 * true does not.
 */
function readAppRelease(data: JsonObject, version: string): AppRelease {
  return {
    version,
    title: trimmedString(data.title),
    changelog: trimmedString(data.changelog),
    force: data.is_force === 1,
    platform: trimmedString(data.platform),
    apkUrl: trimmedString(data.apk_download_url),
  }
}

/** Why the package is not for this installation, or "". */
function mismatchOf(wgt: JsonObject, facts: InstallFacts): string {
  const runtime = numericVersionPrefix(facts.runtimeVersion)
  const oldestApp = trimmedString(wgt.min_app_version)
  const newestApp = trimmedString(wgt.max_app_version)
  const wantedRuntime = trimmedString(wgt.min_runtime_version)
  // All of these are required, so a package without versions fails here. The upper app limit joins
  // them only when it is given; "" means no limit.
  const versions = [trimmedString(wgt.version), oldestApp, facts.wgtVersion, runtime, wantedRuntime]
  if (newestApp) versions.push(newestApp)
  if (!versions.every(isNumericVersion)) return 'Invalid WGT versions'

  // Channel and compiler rule are compared without trimming or converting: null is not "", and "3"
  // is not 3. The app limits are inclusive, so app 2.0 fits a maximum of "2.0" but not "1.9".
  const isForThis =
    trimmedString(wgt.app_id) === facts.appId &&
    trimmedString(wgt.platform) === facts.platform &&
    wgt.channel === facts.channel &&
    wgt.compiler_rule_version === facts.compilerRuleVersion &&
    compareVersions(facts.appVersion, oldestApp) >= 0 &&
    (!newestApp || compareVersions(facts.appVersion, newestApp) <= 0) &&
    compareVersions(runtime, wantedRuntime) >= 0
  return isForThis ? '' : 'WGT does not match the installed runtime/channel'
}

/**
 * All or nothing: one bad field gives undefined, which the caller turns into the app or an invalid
 * result.
 */
function readPackageRelease(wgt: JsonObject, version: string): PackageRelease | undefined {
  const url = trimmedString(wgt.url)
  const sha256 = trimmedString(wgt.sha256).toLowerCase()
  // Fractions, texts and numbers beyond the safe range become 0, which the size check below
  // refuses.
  const size = Number.isSafeInteger(wgt.size) ? Number(wgt.size) : 0
  // The pattern asks for a host, a slash and a path without spaces. It lets http through, so
  // isSecureAddress has to decide about that: the tests accept http on [::1] but not on a.example.
  const isFile = /^https?:\/\/[^\s/]+\/\S+$/.test(url) && isSecureAddress(url)
  const isWhole = isFile && /^[\da-f]{64}$/.test(sha256) && size > 0
  return isWhole ? { version, url, sha256, size } : undefined
}
