/*
 * Tests the life of the app from start to leaving: the consent, crash marks, a start without
 * network, a change of account or space, the update guide and the back press. The tests drive the
 * real modules, with fake timers and spies, and read the outcome from storage, state and recorded
 * calls. They share module state and storage, so their order counts: the first test needs the
 * consent still pending and gives it, and the later ones work with it given.
 */
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { effectScope, nextTick } from 'vue'
import { appShell } from '@/common/start/appShellState'
import { privacyStatus } from '@/common/start/privacyGate'
import { trackPageView } from '@/common/tracking/tracking'
import { checkSharedFiles } from '@/hooks/useShareExtension'
import { exitApp } from '@/platform/exit'
import { isConnected, onNetworkChange } from '@/platform/network'
import { agreeToPrivacy } from '@/platform/privacy'
import { readStorage, removeStorage, writeStorage } from '@/platform/storage'
import { checkAppUpdate } from '@/store/apkUpdate'
import { checkLocalUpload } from '@/store/listStore'
import { recordingStatus } from '@/store/recording/recordingState'
import { userInfo } from '@/store/userInfo'
import { resetUser } from '@/store/userStore'
import {
  resetTeamSession,
  teamSession,
  workspaceBoot,
  writeLoginToken,
} from '@/store/workspaceSession'
import { noteAppError } from './crashMarks'
import { watchIdentity } from './identityWatch'
import { launchApp } from './launch'
import { leaveApp } from './leaving'
import { stopProfileRestore } from './profileRestore'
import { hideApp, showApp } from './visibility'

vi.mock('@/common/push/pushSetup', () => ({ setupPush() {} }))
// With spy the real functions run and their calls are recorded; a factory replaces the module, so
// no push is set up and no app exits.
vi.mock('@/common/tracking/tracking', { spy: true })
vi.mock('@/hooks/useShareExtension', { spy: true })
vi.mock('@/platform/exit', () => ({ exitApp: vi.fn<() => void>() }))
vi.mock('@/platform/network', { spy: true })
vi.mock('@/store/apkUpdate', { spy: true })
vi.mock('@/store/listStore', { spy: true })

beforeEach(() => {
  // Fake time also stands still between steps, which lets a test compare a stored time with
  // Date.now() exactly.
  vi.useFakeTimers()
  // This forgets the calls, not the values set by mockReturnValue, so the answer given to
  // isConnected in one test lasts into the next.
  vi.clearAllMocks()
})
afterEach(() => {
  hideApp()
  vi.useRealTimers()
})

async function launch() {
  launchApp({})
  await vi.advanceTimersByTimeAsync(0)
}

test('nothing of the start runs before the consent, and then all of it once', async () => {
  await launch()
  showApp({})
  noteAppError(new Error('before the consent'))
  hideApp()
  showApp({})
  await vi.advanceTimersByTimeAsync(5000)
  expect(privacyStatus.value).toBe('pending')
  expect(readStorage('app:recording_abnormal_exit')).toBe('')
  expect(checkLocalUpload).not.toHaveBeenCalled()
  expect(checkSharedFiles).not.toHaveBeenCalled()
  expect(trackPageView).not.toHaveBeenCalled()

  // Agreeing twice must not start the app twice.
  agreeToPrivacy()
  agreeToPrivacy()
  await vi.advanceTimersByTimeAsync(0)
  expect(checkLocalUpload).toHaveBeenCalledExactlyOnceWith('launch')
  expect(checkSharedFiles).toHaveBeenCalledOnce()
})

test('an error leaves marks for the next start, but not every one', () => {
  const loop: Record<string, unknown> = {}
  // JSON.stringify throws on an object that contains itself; such an error must still leave a
  // mark.
  loop.self = loop
  for (const [error, mark] of [
    [new Error('java.lang.NullPointerException'), ''],
    [{ reason: 'Unable to add window' }, ''],
    [null, 'crash'],
    [loop, 'crash'],
    [new Error('the disk is gone'), 'crash'],
  ]) {
    // Without this, the mark of the round before could pass for the result of this one.
    removeStorage('app:recording_abnormal_exit')
    noteAppError(error)
    expect(readStorage('app:recording_abnormal_exit')).toBe(mark)
  }
  expect(readStorage('app:last_crash_ts')).toBe(Date.now())
})

test('started offline, the app knows its user, and goes online once, a second after the network is back', async () => {
  vi.mocked(isConnected).mockReturnValue(false)
  onTestFinished(resetUser)
  writeLoginToken('of the last time')
  writeStorage('info', '{"user_id":"u1"}')
  await launch()
  showApp({})
  await vi.advanceTimersByTimeAsync(3500)
  expect(userInfo).toMatchObject({ isLogin: true, user_id: 'u1' })
  expect(trackPageView).not.toHaveBeenCalled()

  vi.mocked(isConnected).mockReturnValue(true)
  // Polls come at each full second after the launch. At 3.5 seconds three have failed; the one at
  // 4 seconds succeeds, and the rest of this time shows that no second start follows.
  await vi.advanceTimersByTimeAsync(5000)
  expect(trackPageView).toHaveBeenCalledExactlyOnceWith('[App] 启动', { page_model: 10000000 })
})

test('launched twice, the app hears a network change once', async () => {
  vi.mocked(isConnected).mockReturnValue(true)
  stopProfileRestore()
  // The network of this machine may change at any time.
  vi.mocked(onNetworkChange).mockReturnValueOnce(() => {})
  await launch()
  await launch()
  expect(onNetworkChange).toHaveBeenCalledOnce()
  expect(checkAppUpdate).toHaveBeenCalledTimes(2)
})

test('a new account or space sends out what waits on the phone', async () => {
  const scope = effectScope()
  // The scope ends the watcher with this test, so that later changes of the user call nothing.
  onTestFinished(() => scope.stop())
  scope.run(watchIdentity)

  Object.assign(userInfo, { isLogin: true, user_id: 'u1' })
  await nextTick()
  expect(checkLocalUpload).toHaveBeenCalledExactlyOnceWith('refresh')
  // The app is not visible yet, so shared files wait although the upload starts.
  expect(checkSharedFiles).not.toHaveBeenCalled()

  appShell.appVisible = true
  teamSession.teamId = 't1'
  onTestFinished(resetTeamSession)
  await nextTick()
  expect(checkLocalUpload).toHaveBeenCalledTimes(2)
  expect(checkSharedFiles).toHaveBeenCalledOnce()

  // Who has recorded meanwhile may stay where they are.
  for (const status of ['postponed', 'ready'] as const) {
    workspaceBoot.status = status
    await nextTick()
  }
  // Both changes of status together bring just one more upload.
  expect(checkLocalUpload).toHaveBeenCalledTimes(3)

  resetUser()
  await nextTick()
  // Signing out makes the identity undefined, and the watcher ignores that.
  expect(checkLocalUpload).toHaveBeenCalledTimes(3)
})

test.each([
  ['a fresh phone', {}, 'no'],
  ['a phone with a signed-in user', { token: 'any' }, 'yes'],
  ['a phone that saw the onboarding', { onboarding_v1_done: true }, 'yes'],
])('the update guide of %s is settled by its first start', async (_, stored, eligible) => {
  const key = 'workspace_update_guide_v1_eligible'
  for (const name of [key, 'token', 'onboarding_v1_done']) removeStorage(name)
  for (const [name, value] of Object.entries(stored)) writeStorage(name, value)
  await launch()
  expect(readStorage(key)).toBe(eligible)

  writeStorage('token', 'signed in later')
  await launch()
  // The first decision stays: the fresh phone keeps its "no" even though a token is there now.
  expect(readStorage(key)).toBe(eligible)
})

test('a back press on the home page ends no recording', () => {
  onTestFinished(() => void (recordingStatus.value = 'idle'))
  recordingStatus.value = 'recording'
  leaveApp()
  expect(exitApp).not.toHaveBeenCalled()

  recordingStatus.value = 'idle'
  leaveApp()
  expect(exitApp).toHaveBeenCalledOnce()
})
