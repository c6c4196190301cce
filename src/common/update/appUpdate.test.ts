import { beforeEach, expect, test, vi } from 'vitest'
import { fileSize, filesIn, userDataDir, writeFile } from '@/platform/files/files'
import { installPackage } from '@/platform/plugins/installer'
import { readStorage, writeStorage } from '@/platform/storage'
import { addressAnswering, type OddAnswer } from '@/testing/oddAnswers'
import { checkInPlaceUpdate } from './appUpdate'
import { apiRequest } from '../request'
import { wgtUpdateState } from '../phoneOnly/wgtUpdate'

/** A phone that exchanges the scripts and pages of the app in place. */
vi.mock('@/platform/plugins/installer', () => ({
  packageInstallerAvailable: () => true,
  installPackage: vi.fn<typeof installPackage>(),
}))
vi.mock('@/platform/system', async (importOriginal) => {
  const system = await importOriginal<typeof import('@/platform/system')>()
  const runtime = { runtimeVersion: '5.40', compilerRuleVersion: 3 }
  return { ...system, appInfo: () => ({ ...system.appInfo(), ...runtime }) }
})
vi.mock('../request', { spy: true })

const contents = 'scripts and pages'
const sha256 = 'fa9fcb9e943cdc87f65218ab89cd47ecd3e4abac217ad183fd54a28ee6ad463f'

function packageAnswer(changes: object = {}, file: OddAnswer = { parts: [contents] }) {
  const wgt = {
    version: '9.0.0',
    min_app_version: '1.0',
    max_app_version: '',
    min_runtime_version: '5.31',
    app_id: 'voxiny',
    platform: 'android',
    channel: '',
    compiler_rule_version: 3,
    url: addressAnswering(file),
    sha256,
    size: contents.length,
    ...changes,
  }
  return { code: 200, message: '', data: { version_code: '1.0.0', platform: 'android', wgt } }
}

const settled = () =>
  vi.waitUntil(() => ['idle', 'ready', 'failed'].includes(wgtUpdateState.status))

beforeEach(() => {
  vi.mocked(installPackage).mockReset()
  vi.mocked(apiRequest).mockReset()
})

test.each<[string, string, object?, OddAnswer?]>([
  ['another digest', 'WGT SHA256/size mismatch', { sha256: 'ab'.repeat(32) }],
  ['another size', 'WGT SHA256/size mismatch', { size: 5 }],
  ['no file', 'WGT HTTP 404', {}, { status: 404, parts: ['not here'] }],
  ['half a file', 'request:fail', {}, { parts: ['scripts'], end: 'cut' }],
])('a resource package with %s is not installed', async (_, error, changes, file) => {
  vi.mocked(apiRequest).mockResolvedValue(packageAnswer(changes, file))
  for (let tries = 0; tries < 2; tries++) {
    expect(await checkInPlaceUpdate({})).toMatchObject({ kind: 'wgt' })
    await settled()
    expect(wgtUpdateState).toMatchObject({
      status: 'failed',
      error: expect.stringContaining(error),
    })
  }
  expect(installPackage).not.toHaveBeenCalled()
  expect(filesIn(userDataDir)).toEqual([])
})

test('a package that was withdrawn meanwhile is dropped in silence', async () => {
  vi.mocked(apiRequest)
    .mockResolvedValueOnce(packageAnswer())
    .mockResolvedValueOnce(packageAnswer({ version: '9.0.1' }))
  await checkInPlaceUpdate({ packageOnly: true })
  await settled()
  expect(wgtUpdateState).toMatchObject({ status: 'idle', error: '' })
  expect(installPackage).not.toHaveBeenCalled()
  expect(filesIn(userDataDir)).toEqual([])
})

test('a whole package is installed once, and nothing is left of it or an earlier try', async () => {
  const left = `${userDataDir}/voxiny-wgt-1.wgt`
  await writeFile(left, 'half of it')
  writeStorage('appWgtDownloadPath', left)
  vi.mocked(installPackage).mockImplementation(async (path) => {
    expect(fileSize(path)).toBe(contents.length)
    expect(filesIn(userDataDir)).toEqual([path])
  })
  vi.mocked(apiRequest).mockResolvedValue(packageAnswer())
  await checkInPlaceUpdate({})
  await settled()
  expect(wgtUpdateState).toEqual({ status: 'ready', version: '9.0.0', progress: 100, error: '' })

  expect(await checkInPlaceUpdate({})).toEqual({ kind: 'skipped' })
  await checkInPlaceUpdate({ packageOnly: true })
  expect(installPackage).toHaveBeenCalledOnce()
  expect(filesIn(userDataDir)).toEqual([])
  expect(readStorage('appWgtDownloadPath')).toBe('')
})
