/*
 * Drives one binder through two recordings by setting the shared recording state by hand and
 * calling sync after each change, which is what makes the binder look again.
 */
import { afterEach, beforeAll, expect, test } from 'vitest'
import { chooseFirstSpace } from '@/common/team/teamSpaces'
import { signIn } from '@/testing/signIn'
import { recordingStatus, sessionId } from '../recording/recordingState'
import { getUserInfo } from '../userStore'
import { createRecordingAgentBinder } from './recordingAgentBinder'

// Without a signed-in, ready owner the binding stays empty and no chat could be made.
beforeAll(async () => {
  await signIn()
  await getUserInfo()
  await chooseFirstSpace()
})
afterEach(() => {
  recordingStatus.value = 'idle'
  sessionId.value = ''
})

test('a recording has one chat, from the first look at it until it ends', async () => {
  const { session, sync } = createRecordingAgentBinder()
  sync(true, true)
  expect(session.value).toBeNull()

  recordingStatus.value = 'recording'
  sessionId.value = 'session1'
  // Being visible or wanted alone creates no chat; the first one needs both in the same call.
  sync(false, true)
  sync(true, false)
  expect(session.value).toBeNull()

  sync(true, true)
  const first = session.value
  expect(first?.state.connection).not.toBe('paused')
  recordingStatus.value = 'paused'
  sync(true, false)
  expect(session.value).toBe(first)
  expect(first?.state.connection).toBe('paused')

  sessionId.value = 'session2'
  sync(true, true)
  const second = session.value
  expect(second).not.toBe(first)

  recordingStatus.value = 'stopped'
  sync(true, true)
  expect(session.value).toBeNull()
})
