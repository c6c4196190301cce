/*
 * Drives the upgrade popup in a browser page, with the installer and the opener spied on, so their
 * real code runs unless a test replaces a call. Before each test a small file that passes for a
 * package is written and the shared update state is set to a finished download. The tests then
 * change that state, draw the component and press its buttons. Those that touch the recording
 * status or the environment put it back when they finish.
 */
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { setAppLocale } from '@/common/i18n'
import { PhoneError } from '@/platform/failure'
import { fileExists, userDataDir, writeFile } from '@/platform/files/files'
import { openSchema } from '@/platform/opener'
import { installApk } from '@/platform/plugins/installer'
import { writeStorage } from '@/platform/storage'
import { apkUpdateState, checkAppUpdate } from '@/store/apkUpdate'
import { recordingStatus } from '@/store/recording/recordingState'
import { draw } from '@/testing/draw'
import UniUpgrade from './uni-upgrade.vue'

vi.mock('@/platform/plugins/installer', { spy: true })
vi.mock('@/platform/opener', { spy: true })

const path = `${userDataDir}/voxiny-update-9.0.0-1.apk`
const button = (name: string) => page.getByRole('button', { name })

beforeEach(async () => {
  setAppLocale('en-US')
  // The contents begin with PK and end in the PK, 5, 6 mark that opens a zip's closing record.
  // Contents without that end get the file deleted, as a later test shows.
  await writeFile(path, 'PK and more PK\x05\x06')
  writeStorage('apkUpdateFilePath', path)
  const release = { version_code: '9.0.0', title: 'Voxiny 9', is_force: 0 }
  const download = { apkDownloadState: 'complete', apkDownloadPath: path }
  Object.assign(apkUpdateState, { isShow: true, ...release, ...download })
})

test('an update can be put off unless it is forced', async () => {
  Object.assign(apkUpdateState, { is_force: 1, apkDownloadState: 'idle' })
  draw(UniUpgrade, {})
  await expect.element(button('Upgrade (9.0.0)')).toBeVisible()
  // The one button left is the upgrade itself, so a forced update offers no Cancel.
  expect(page.getByRole('button').elements()).toHaveLength(1)

  apkUpdateState.is_force = 0
  await button('Upgrade (9.0.0)').click()
  await expect.element(page.getByText('Update download is unavailable.')).toBeVisible()
  await button('Cancel').click()
  await expect.element(page.getByText('Voxiny 9')).not.toBeInTheDocument()
})

test('a forced update keeps nobody from their recording', async () => {
  onTestFinished(() => void (recordingStatus.value = 'idle'))
  recordingStatus.value = 'recording'
  writeStorage('apkUpdateVersion', '9.0.0')
  Object.assign(apkUpdateState, { is_force: 1, apkDownloadState: 'downloading' })
  draw(UniUpgrade, {})
  await checkAppUpdate(true)
  await expect.element(page.getByText('Stop recording before updating the app.')).toBeVisible()
  expect(page.getByText('Voxiny 9').elements()).toEqual([])
  // Nothing checks for the update again here: the end of the recording alone brings the popup up.
  recordingStatus.value = 'idle'
  await expect.element(page.getByText('Voxiny 9')).toBeVisible()
})

test('a build for a store downloads nothing and opens its page there', async () => {
  vi.stubEnv('VITE_CHANNEL', 'google')
  onTestFinished(() => void vi.unstubAllEnvs())
  apkUpdateState.apkDownloadState = 'idle'
  draw(UniUpgrade, {})
  await button('Upgrade (9.0.0)').click()
  expect(openSchema).toHaveBeenCalledOnce()
  expect(button('Download in background').elements()).toEqual([])
})

test('a package that the phone did not take can be tried again', async () => {
  draw(UniUpgrade, {})
  vi.mocked(installApk).mockRejectedValueOnce(new PhoneError('busy'))
  await button('Install update').click()
  await expect.element(page.getByText('Cannot start installation.')).toBeVisible()

  // This message matches the permission pattern in installUpdate, which then resolves with false
  // and leads to the dialog. The "busy" above doesn't match and ends in the toast.
  vi.mocked(installApk).mockRejectedValueOnce(new PhoneError('SecurityException: not allowed'))
  await button('Install update').click()
  await expect.element(page.getByRole('dialog', { name: 'Install permission' })).toBeVisible()
  await page.getByRole('dialog', { name: 'Install permission' }).getByText('Cancel').click()
  expect(fileExists(path)).toBe(true)
})

// Both files exist at the stored path, so only their contents rule them out: the first doesn't
// begin like a package, the second begins right but breaks off before the end mark.
test.each([
  ['another page', '<html>Sign in to this network'],
  ['half a package', 'PK and mo'],
])('%s is deleted and not installed', async (_, contents) => {
  await writeFile(path, contents)
  draw(UniUpgrade, {})
  await button('Install update').click()
  await expect.element(button('Retry download')).toBeVisible()
  expect(fileExists(path)).toBe(false)
})

test('a browser saves the package, says so, and asks no more in this run', async () => {
  // Saving goes through a click on a link element; the empty body keeps the browser from really
  // downloading and lets the test count the saves.
  const save = vi.spyOn(HTMLAnchorElement.prototype, 'click').mockImplementation(() => {})
  apkUpdateState.is_force = 1
  draw(UniUpgrade, {})
  // The second click of the pair must not save the file again.
  await button('Install update').dblClick()
  await expect.element(page.getByRole('dialog', { name: 'Update file saved' })).toBeVisible()
  expect(save).toHaveBeenCalledOnce()
  await button('OK').click()
  await expect.element(page.getByText('Voxiny 9')).not.toBeInTheDocument()

  await checkAppUpdate(false)
  expect(apkUpdateState.isShow).toBe(false)
})
