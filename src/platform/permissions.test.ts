/*
 * Checks that a request for notifications waits for a tap where the browser demands one, and that
 * listeners hear of the question only when it is really asked.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import { onPermissionRequest, requestPermission } from './permissions'

test('a browser that asks only after a tap is not asked before, and nothing is explained', async () => {
  // Without `userAgentData` and with no active tap, the request has to wait for a click.
  vi.stubGlobal('navigator', { userActivation: { isActive: false } })
  const ask = vi.spyOn(Notification, 'requestPermission').mockResolvedValue('granted')
  const confirm = vi.fn<() => void>()
  const stop = onPermissionRequest({ confirm, complete: () => {} })
  onTestFinished(() => {
    stop()
    vi.unstubAllGlobals()
    vi.restoreAllMocks()
  })

  const asked = requestPermission('notifications')
  // Time enough for a question asked too early to show.
  await new Promise((resolve) => setTimeout(resolve, 50))
  expect([ask, confirm].map(({ mock }) => mock.calls.length)).toEqual([0, 0])
  document.body.click()
  expect(await asked).toBe(true)
  expect([ask, confirm].map(({ mock }) => mock.calls.length)).toEqual([1, 1])
})
