/*
 * Follows an update from the service's offer through the download to what a later run finds in
 * storage. The service's answers are set through a spy, while storage, files and downloads go
 * through the platform modules. The store keeps its state in one module-wide object, so that
 * object, the stored keys and the clock are set back before each test. A later run is played by
 * writing keys and a file and then calling restoreApkDownloadState.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { apiRequest } from '@/common/request'
import { filesIn, userDataDir, writeFile } from '@/platform/files/files'
import { readStorage, removeStorage, storageKeys, writeStorage } from '@/platform/storage'
import { addressAnswering, type OddAnswer } from '@/testing/oddAnswers'
import {
  apkUpdateState,
  checkAppUpdate,
  dismissUpdateDialog,
  restoreApkDownloadState,
  startApkDownload,
} from './apkUpdate'
import { appState } from './appStore'

vi.mock('@/common/request', { spy: true })

const day = 86_400_000
/**
 * forgetApk deletes only a path that begins with the store's own prefix and ends in ".apk", so
 * this one has to match both.
 */
const path = `${userDataDir}/voxiny-update-9.0.0-1.apk`
const atStart = { ...apkUpdateState }

beforeEach(() => {
  vi.useFakeTimers({ toFake: ['Date', 'performance'] })
  Object.assign(apkUpdateState, atStart)
  appState.version = '2.3.4'
  for (const key of storageKeys()) removeStorage(key)
})
afterEach(() => {
  vi.useRealTimers()
})

function offer(release: object) {
  const data = { version_code: '9.0.0', platform: 'android', title: 'New', ...release }
  vi.mocked(apiRequest).mockResolvedValue({ code: 200, message: '', data })
}

/** An automatic check after so many ms, and whether it opens the dialog. */
async function opensAfter(time: number) {
  // The times add up from call to call. The dismissal below notes the prompt even when no dialog
  // has opened, unless the update is forced, so the next wait counts from here.
  vi.advanceTimersByTime(time)
  await checkAppUpdate(false)
  const isOpen = apkUpdateState.isShow
  dismissUpdateDialog()
  return isOpen
}

test('an update that was put off comes back after a day, a forced one each time', async () => {
  offer({})
  expect(await opensAfter(0)).toBe(true)
  expect(await opensAfter(day - 1)).toBe(false)
  await checkAppUpdate(true)
  expect(apkUpdateState.isShow).toBe(true)
  dismissUpdateDialog()
  expect(await opensAfter(day)).toBe(true)
  // A noted time that lies a year ahead, as after a clock was set back, must not silence the offer
  // until then: half a day later it opens.
  writeStorage('upgradeTimestamp', Date.now() + 365 * day)
  expect(await opensAfter(day / 2)).toBe(true)

  offer({ is_force: 1 })
  expect(await opensAfter(day / 2)).toBe(true)
  expect(await opensAfter(day / 2)).toBe(true)
})

test('a user who asks while the app does gets an answer too', async () => {
  offer({ version_code: '2.3.4' })
  vi.advanceTimersByTime(10 * day)
  vi.mocked(apiRequest).mockClear()
  await Promise.all([false, true, false, true].map(checkAppUpdate))
  const asked = vi.mocked(apiRequest).mock.calls.map(([{ data }]) => data)
  expect(asked).toHaveLength(2)
  expect(document.body.textContent).toContain('最新')
})

const failed = () => vi.waitUntil(() => apkUpdateState.apkDownloadState === 'failed')

// The first answer arrives whole but fails on its status; the second promises 9 bytes and ends
// after 2.
test.each<[string, OddAnswer]>([
  ['is not there', { status: 404, parts: ['no'] }],
  ['breaks off', { parts: ['PK'], header: { 'Content-Length': '9' }, end: 'cut' }],
])('a package that %s leaves no file and can be tried again', async (_, answer) => {
  const url = addressAnswering(answer)
  Object.assign(apkUpdateState, { version_code: '9.0.0', apk_download_url: url })
  expect(startApkDownload()).toBe(true)
  expect(startApkDownload()).toBe(true)
  await failed()
  expect(filesIn(userDataDir)).toEqual([])
  expect(readStorage('apkUpdateFilePath')).toBe('')
  // The state turns from "failed" to "downloading" before this call returns, so the wait below can
  // only be met by the second attempt.
  expect(startApkDownload()).toBe(true)
  await failed()
})

test('nothing is downloaded over a line that others can change', () => {
  for (const url of ['', 'http://example.com/a.apk', 'http://localhost.example.com/a.apk']) {
    Object.assign(apkUpdateState, { version_code: '9.0.0', apk_download_url: url })
    expect(startApkDownload()).toBe(false)
  }
})

/**
 * Leaves the file and the keys of a download behind. Without `apkUpdateCompleteVersion` among
 * them, the store takes the file for unfinished.
 */
async function endedWith(stored: object) {
  await writeFile(path, 'PK')
  const keys = { apkUpdateVersion: '9.0.0', apkUpdateTitle: 'New', apkUpdateFilePath: path }
  for (const [key, value] of Object.entries({ ...keys, ...stored })) writeStorage(key, value)
}

test('a package from an earlier run is offered once, and deleted when the app has its version', async () => {
  await endedWith({ apkUpdateCompleteVersion: '9.0.0' })
  restoreApkDownloadState()
  expect(apkUpdateState).toMatchObject({
    isShow: true,
    title: 'New',
    apkDownloadState: 'complete',
    apkDownloadPath: path,
  })
  dismissUpdateDialog()
  restoreApkDownloadState()
  expect(apkUpdateState.isShow).toBe(false)

  // "9.0" counts as equal to "9.0.0", so the app already has the version and the package is of no
  // more use.
  appState.version = '9.0'
  restoreApkDownloadState()
  expect(apkUpdateState).toMatchObject({ apkDownloadState: 'idle', apkDownloadPath: '' })
  expect(filesIn(userDataDir)).toEqual([])
  expect(storageKeys().filter((key) => key.startsWith('apkUpdateVersion'))).toEqual([])
})

test('what a killed run left half done is deleted, and a newer offer stays', async () => {
  await endedWith({})
  Object.assign(apkUpdateState, { version_code: '9.1.0' })
  restoreApkDownloadState()
  expect(apkUpdateState).toMatchObject({ version_code: '9.1.0', apkDownloadState: 'failed' })
  expect(filesIn(userDataDir)).toEqual([])
})
