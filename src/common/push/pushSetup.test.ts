import { expect, test, vi } from 'vitest'
import { storedText } from '@/common/storedText'
import { apiRequest } from '@/common/request'
import { signIn } from '@/testing/signIn'
import { resetUser } from '@/store/userStore'
import { setupPush } from './pushSetup'

vi.mock('@/common/request', { spy: true })

const phoneId = () => storedText('push_clientid')
const registered = () =>
  vi
    .mocked(apiRequest)
    .mock.calls.filter(([{ url }]) => url === 'api/user/client-id')
    .map(([{ data }]) => data)

test('a phone gets no more pushes for a login that ended, and is registered for the one that took its place', async () => {
  await signIn()
  setupPush()
  await expect.poll(phoneId).not.toBe('')
  const first = phoneId()
  await expect.poll(registered).toEqual([{ client_id: first }])

  await signIn('13800000010')
  expect(phoneId()).toBe('')
  await expect.poll(phoneId).not.toBe('')
  const second = phoneId()
  expect(second).not.toBe(first)
  await expect.poll(registered).toEqual([{ client_id: first }, { client_id: second }])

  resetUser()
  await expect.poll(phoneId).not.toBe('')
  expect([first, second]).not.toContain(phoneId())
  expect(registered()).toHaveLength(2)
})
