/*
 * Runs the permission classes and the camera functions against the browser. Some tests replace
 * getUserMedia with a failure, others let it through and look at the streams it gave. The last one
 * changes the user's decision on notifications and expects the status to follow.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { openPermissions } from '@/platform/permissions'
import { checkCameraPermission, requestCameraPermission } from '@/platform/plugins/ts-utils'
import { userDecides } from '@/testing/userDecides'
import { AudioPermission, NotificationPermission } from './permissions'

// Without this, a getUserMedia that was made to fail would fail in the tests after it too.
afterEach(() => vi.restoreAllMocks())

test('a refused microphone is not granted', async () => {
  const refusal = new DOMException('Permission denied', 'NotAllowedError')
  vi.spyOn(navigator.mediaDevices, 'getUserMedia').mockRejectedValue(refusal)
  const microphone = new AudioPermission()

  expect(await microphone.requestRecordingPermission()).toBe(false)
  expect(microphone.checkPermission()).not.toBe('granted')
})

test('a camera that another app uses is granted all the same', async () => {
  // Unlike NotAllowedError, this one says that the device could not be started, not that the user
  // refused.
  const busy = new DOMException('Could not start video source', 'NotReadableError')
  vi.spyOn(navigator.mediaDevices, 'getUserMedia').mockRejectedValue(busy)
  expect(await requestCameraPermission()).toBe(true)
  expect(checkCameraPermission()).toBe(true)
})

test('a request asks the user once and lets go of the microphone', async () => {
  const opened = vi.spyOn(navigator.mediaDevices, 'getUserMedia')
  const microphone = new AudioPermission()

  expect(await microphone.requestRecordingPermission()).toBe(true)
  expect(microphone.checkPermission()).toBe('granted')
  expect(await microphone.requestRecordingPermission()).toBe(true)

  // The spy lets the calls through, so its results hold the promises of real streams. One stream
  // for two requests shows that the second stopped at the status "granted".
  const streams = await Promise.all(opened.mock.results.map(({ value }) => value))
  expect(streams).toHaveLength(1)
  // A stream is inactive once its tracks have ended, so the microphone is no longer held.
  expect(streams[0].active).toBe(false)
})

test('the status is known from the start on and follows the user', async () => {
  const notifications = new NotificationPermission()
  await userDecides('notifications', 'granted')
  await openPermissions()
  expect(notifications.checkPermission()).toBe('granted')

  await userDecides('notifications', 'denied')
  // The change reaches the status a little later, hence the repeated look.
  await vi.waitFor(() => expect(notifications.checkPermission()).toBe('denied'))
  expect(await notifications.requestPermission()).toBe(false)
})
