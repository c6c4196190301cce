/*
 * Checks when a change of accounts triggers a reload. The watcher runs once per flush, hence the
 * wait for the next tick after each change.
 */
import { effectScope, nextTick } from 'vue'
import { expect, onTestFinished, test, vi } from 'vitest'
import { accountRevision } from '@/store/userInfo'
import { teamSession } from '@/store/workspaceSession'
import { useAccountChanges } from './useAccountChanges'

test('new names are loaded where the user is; another space loads by itself', async () => {
  const scope = effectScope()
  onTestFinished(() => scope.stop())
  const reload = vi.fn<() => void>()
  scope.run(() => useAccountChanges(reload))
  accountRevision.value++
  await nextTick()
  expect(reload).toHaveBeenCalledOnce()
  // Team and revision change in the same tick, so the watcher sees both at once and leaves out the
  // reload.
  teamSession.teamId = 't1'
  accountRevision.value++
  await nextTick()
  expect(reload).toHaveBeenCalledOnce()
})
