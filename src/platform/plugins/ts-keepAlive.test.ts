/*
 * Starts the notice through one KeepAlive, then updates and stops it through another, which works
 * only because both act on state outside the instances. The first start has no permission and must
 * be refused. After the grant, a fake Notification class records what is shown, and the map of
 * notices is what the rest is checked against.
 */
import { expect, test, vi } from 'vitest'
import { userDecides } from '@/testing/userDecides'
import { openPermissions } from '../permissions'
import { KeepAlive } from './ts-keepAlive'

const look = { channelId: '', channelName: '', smallIcon: '', enableSound: false }

test('one notice follows the recording, whoever changes or ends it', async () => {
  const [service, recovery] = [new KeepAlive(), new KeepAlive()]
  const start = () =>
    new Promise((resolve) => {
      const answers = { success: () => resolve('shown'), fail: () => resolve('refused') }
      void service.start({ ...look, title: 'Recording', content: 'begins', ...answers })
    })
  expect(await start()).toBe('refused')
  expect(service.isActive()).toBe(false)

  await userDecides('notifications', 'granted')
  await openPermissions()
  const notices = new Map<string | undefined, string | undefined>()
  class SystemNotification extends EventTarget {
    constructor(_title: string, { tag, body }: NotificationOptions) {
      super()
      // Keyed by tag, so a notice that replaces one of the same tag leaves a single entry; with a
      // new tag for each update, the poll for ['00:01'] would find two.
      notices.set(tag, body)
    }
    close() {
      notices.clear()
    }
  }
  vi.stubGlobal('Notification', SystemNotification)
  expect(await start()).toBe('shown')
  recovery.update({ title: 'Recording', content: '00:01' })
  await expect.poll(() => [...notices.values()]).toEqual(['00:01'])
  recovery.stop()
  // The service was stopped through the other instance, so this update must do nothing; otherwise
  // '00:02' could bring the notice back.
  service.update({ title: 'Recording', content: '00:02' })
  expect(service.isActive()).toBe(false)
  await expect.poll(() => notices.size).toBe(0)
  vi.unstubAllGlobals()
})
