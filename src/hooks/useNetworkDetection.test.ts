/*
 * Drives the detection with fake timers and notes each toast as the seconds since the start plus
 * its title, so that a whole timetable can be compared at once. The looks come every 3 s, so a
 * change is told at the next multiple of three.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { setAppLocale } from '@/common/i18n'
import { showAppToast } from '@/common/toast'
import { isConnected } from '@/platform/network'
import { removeLoginToken, writeLoginToken } from '@/store/workspaceSession'
import { useNetworkDetection } from './useNetworkDetection'

vi.mock('@/common/toast', { spy: true })
vi.mock('@/platform/network', { spy: true })

const { startNetworkDetection, stopNetworkDetection } = useNetworkDetection()
let heard: string[]

beforeEach(() => {
  vi.useFakeTimers()
  setAppLocale('zh-CN')
  writeLoginToken('a login')
  const start = Date.now()
  heard = []
  vi.mocked(showAppToast).mockImplementation(({ title }) => {
    heard.push(`${(Date.now() - start) / 1000} ${title}`)
  })
})
afterEach(() => {
  stopNetworkDetection()
  vi.useRealTimers()
})

async function stay(connected: boolean, seconds: number) {
  vi.mocked(isConnected).mockReturnValue(connected)
  await vi.advanceTimersByTimeAsync(seconds * 1000)
}

test('a loss is told three times, and the return once', async () => {
  await stay(true, 0)
  startNetworkDetection()
  await stay(true, 4)
  await stay(false, 96)
  // It runs already, so this must neither count the alerts anew nor add a second timer.
  startNetworkDetection()
  await stay(true, 20)
  // Lost at 120, told at 123; the look at 126 is still within the 20 s and stays silent.
  await stay(false, 6)
  expect(heard).toEqual([
    '6 网络连接断开',
    '27 网络未连接，请检查网络设置',
    '48 网络未连接，请检查网络设置',
    '102 网络已恢复',
    '123 网络连接断开',
  ])
})

test('started offline, the first look tells; signed out or stopped, nothing does', async () => {
  await stay(false, 0)
  startNetworkDetection()
  await stay(false, 3)
  expect(heard).toEqual(['3 网络未连接，请检查网络设置'])

  // Without a login no look takes place, though alerts are left and the wait ends within these 60
  // s.
  removeLoginToken()
  await stay(false, 60)
  writeLoginToken('a login')
  stopNetworkDetection()
  await stay(true, 60)
  expect(heard).toHaveLength(1)
})
