/*
 * Checks the tag sync against the push plugin, whose calls are spied on: the right tag for each
 * region, changes during a pass, and failures. The sync keeps its state in its module, so each
 * test begins by stopping it.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { nextTick } from 'vue'
import { bindDeviceTag, listDeviceTags, unbindDeviceTag } from '@/platform/plugins/push'
import { storeServerChoice } from '../serverChoice'
import { startPushTagSync, stopPushTagSync, syncPushTags } from './pushTags'

vi.mock('@/platform/plugins/push', { spy: true })

beforeEach(() => {
  // Stopped before the region is reset, so that the reset itself starts no pass.
  stopPushTagSync()
  vi.clearAllMocks()
  storeServerChoice('login_region', 'mainland')
})

/** What the provider knows of this phone. */
function tags() {
  return new Promise<string[]>((resolve, reject) =>
    listDeviceTags((found) => resolve(found.tags), reject),
  )
}

function bind(...added: string[]) {
  return new Promise<void>((resolve, reject) => bindDeviceTag(added, resolve, reject))
}

test('the phone carries the tag of its region, and keeps those of others', async () => {
  await bind('region_global', 'of somebody else')
  syncPushTags()
  // Before the start a wish is dropped without asking the plugin.
  expect(listDeviceTags).not.toHaveBeenCalled()
  startPushTagSync()
  await expect.poll(tags).toEqual(['of somebody else', 'region_cn'])

  storeServerChoice('login_region', 'international')
  await expect.poll(tags).toEqual(['of somebody else', 'region_global'])
})

test('a region that changes in the middle wins, and many wishes need one more pass', async () => {
  // The region changes while the first pass waits for its list. That pass wanted region_cn and
  // would now remove region_global, so it has to give up; the ten wishes merge into the second
  // pass.
  vi.mocked(listDeviceTags).mockImplementationOnce((success) => {
    storeServerChoice('login_region', 'international')
    for (let times = 0; times < 10; times++) syncPushTags()
    success({ tags: ['region_global'] })
  })
  startPushTagSync()
  await vi.waitFor(() => expect(listDeviceTags).toHaveBeenCalledTimes(2))
  expect(await tags()).toContain('region_global')
  expect(unbindDeviceTag).not.toHaveBeenCalled()
  // Two passes, and the question that `tags` itself asks.
  expect(listDeviceTags).toHaveBeenCalledTimes(3)
})

test('a failure is told once and waits for the next wish', async () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {})
  vi.mocked(listDeviceTags).mockImplementationOnce((_, fail) => fail({ errCode: -1, errMsg: '' }))
  startPushTagSync()
  await vi.waitFor(() => expect(warn).toHaveBeenCalledOnce())
  // Gives an unwanted retry the time to show itself.
  await nextTick()
  expect(listDeviceTags).toHaveBeenCalledOnce()
  syncPushTags()
  await expect.poll(tags).toContain('region_cn')
})
