/*
 * Runs the guide without a component and takes one user through leaving and finishing it, then
 * changes the user and signs out. The stored flags and the user carry over from step to step, so
 * their order matters.
 */
import { expect, onTestFinished, test } from 'vitest'
import { effectScope, nextTick, reactive, ref } from 'vue'
import { privacyStatus } from '@/common/start/privacyGate'
import { writeStorage } from '@/platform/storage'
import { userInfo } from '@/store/userInfo'
import { freshTabs } from './homeState'
import { useUpdateGuide } from './useUpdateGuide'

/** The home page as the guide knows it. */
function openHomePage() {
  const tabs = reactive(freshTabs())
  const [isVisible, isCreateMenuOpen] = [ref(false), ref(false)]
  // Outside a component, the scope owns the guide's watchers, and stopping it ends them after the
  // test.
  const scope = effectScope()
  onTestFinished(() => scope.stop())
  const guide = scope.run(() => useUpdateGuide({ tabs, isVisible, isCreateMenuOpen }))
  if (!guide) throw new Error('no guide')
  const comeBack = async () => {
    isVisible.value = false
    // Without this tick, hiding and showing would fall together, and the guide's watcher would see
    // no change.
    await nextTick()
    isVisible.value = true
    await nextTick()
    return guide.guideStep.value
  }
  return { ...guide, isCreateMenuOpen, comeBack }
}

test('who knew the app before sees the guide until they have finished it', async () => {
  privacyStatus.value = 'authorized'
  Object.assign(userInfo, { isLogin: true, user_id: 'lena' })
  const page = openHomePage()
  writeStorage('workspace_update_guide_v1_eligible', 'no')
  expect(await page.comeBack()).toBe(0)
  writeStorage('workspace_update_guide_v1_eligible', 'yes')
  expect(await page.comeBack()).toBe(1)

  page.nextStep()
  expect([page.guideStep.value, page.isCreateMenuOpen.value]).toEqual([2, true])
  page.leaveGuide()
  expect([page.guideStep.value, page.isCreateMenuOpen.value]).toEqual([0, false])
  // Leaving stored nothing, so the guide begins again at step 1.
  expect(await page.comeBack()).toBe(1)
  page.finishGuide()
  expect(await page.comeBack()).toBe(0)

  // What was seen is stored under the user's id: 'lena' has finished, 'leo' has not.
  userInfo.user_id = 'leo'
  await nextTick()
  expect(page.guideStep.value).toBe(1)
  userInfo.isLogin = false
  await nextTick()
  expect(page.guideStep.value).toBe(0)
})
