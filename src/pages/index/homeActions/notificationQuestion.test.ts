/*
 * Checks that the explanation of a refusal waits while something covers the page, and comes once
 * when it is uncovered.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import { effectScope, nextTick, ref } from 'vue'
import { notificationPermissionState } from '@/common/notificationPermission'
import { coverPageWith } from '@/platform/surfaces/behindSheets'
import { useNotificationQuestion } from './notificationQuestion'

test('who refused notifications is told where to allow them once no sheet hides it', async () => {
  const explain = vi.fn<() => void>()
  const scope = effectScope()
  onTestFinished(() => scope.stop())
  const uncover = coverPageWith(document.createElement('div'))

  scope.run(() => useNotificationQuestion(ref(true), explain))
  notificationPermissionState.value = 'denied'
  // The watcher runs after rendering; without this wait, the next check would pass before it had a
  // chance to call `explain`.
  await nextTick()
  expect(explain).not.toHaveBeenCalled()

  uncover()
  await vi.waitFor(() => expect(explain).toHaveBeenCalledOnce())
})
