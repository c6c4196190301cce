/*
 * Checks the tip from both ends: once on the real page while a camera request is open, and once by
 * calling the installed listener directly with permission names. The modules are only spied on, so
 * their real code still runs and the tip does appear.
 */
import { expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { onPermissionRequest, whileAskingFor } from '@/platform/permissions'
import * as phone from '@/platform/plugins/ts-utils'
import { setAppLocale } from '../i18n'
import { installPermissionRequestTips } from './permissionRequestTips'

vi.mock('@/platform/permissions', { spy: true })
vi.mock('@/platform/plugins/ts-utils', { spy: true })

test('a permission is explained as long as the browser asks for it, however that ends', async () => {
  setAppLocale('en-US')
  installPermissionRequestTips()
  let refuse = () => {}
  const asking = whileAskingFor('camera', () => new Promise((_, reject) => (refuse = reject)))
  const tip = page.getByText(
    'Voxiny asks for access to the camera, so that you can scan sign-in codes and take photos to upload.',
  )
  await expect.element(tip).toBeVisible()
  refuse()
  await expect(asking).rejects.toBe(undefined)
  await expect.element(tip).not.toBeInTheDocument()
})

test('each kind of permission is named once, and the tip changes only with them', () => {
  setAppLocale('zh-CN')
  installPermissionRequestTips()
  // The listener that the install just above handed over; calling it stands in for the system.
  const system = vi.mocked(onPermissionRequest).mock.lastCall?.[0]
  vi.clearAllMocks()

  // This name has no group, so nothing becomes pending and no tip is drawn.
  system?.confirm(['android.permission.ACCESS_FINE_LOCATION'])
  expect(phone.showPermissionRequestTip).not.toHaveBeenCalled()
  system?.confirm(['android.permission.READ_CALENDAR', 'android.permission.WRITE_CALENDAR'])
  system?.confirm(['android.permission.RECORD_AUDIO'])
  // Writing to the calendar is still pending, so the text stays the same and no third call
  // follows.
  system?.complete(['android.permission.READ_CALENDAR'])
  expect(vi.mocked(phone.showPermissionRequestTip).mock.calls).toEqual([
    ['访问日历权限申请说明：', '闻笺正在申请访问日历权限，添加和管理日历提醒。'],
    [
      '访问日历、麦克风权限申请说明：',
      '闻笺正在申请访问日历权限，添加和管理日历提醒。\n闻笺正在申请访问麦克风权限，进行录音。',
    ],
  ])

  // A new start of the app doesn't know of the questions before it.
  installPermissionRequestTips()
  // Two names were still pending here, so the second install has a tip to take away.
  expect(phone.hidePermissionRequestTip).toHaveBeenCalledOnce()
})
