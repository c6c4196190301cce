/*
 * Takes one switch of the notice page through a failed load, a denied permission, a refused save
 * and a save without a clear result. The two calls to the service are given their answers step by
 * step, and the order matters, since each step starts from the switch as the last one left it.
 */
import { expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { fetchNotificationSettings, saveNotificationSetting } from '@/common/account/accountApi'
import { currentLocale, translate } from '@/common/i18n'
import { selectHomeTexts } from '@/common/i18n/homeTexts'
import { openPermissions } from '@/platform/permissions'
import { sleep } from '@/platform/sleep'
import { pageOf, startPages } from '@/testing/pages'
import { userDecides } from '@/testing/userDecides'
import Notice from './notice.vue'

vi.mock('@/common/account/accountApi', { spy: true })

const answer = (code: number, data: unknown = null) => ({ code, message: 'Not today', data })

test('switches follow the permission, and turn back only when the service refuses', async () => {
  const setting = { event_key: 'shared', name: 'Shares', enabled: true }
  const fetch = vi.mocked(fetchNotificationSettings).mockResolvedValue(answer(500))
  const save = vi.mocked(saveNotificationSetting).mockResolvedValue(answer(400))
  await userDecides('notifications', 'denied')
  await openPermissions()
  await startPages([pageOf('/notice', Notice, { isEntry: true })])

  await expect.element(page.getByText(translate('store.prompt.loadFailed'))).toBeVisible()
  fetch.mockResolvedValue(answer(200, [setting]))
  await page.getByRole('button', { name: selectHomeTexts(currentLocale()).retry }).click()
  const control = page.getByRole('switch', { name: 'Shares' })
  // The setting is enabled, but without the permission the switch shows off.
  await expect.element(control).not.toBeChecked()
  await control.click()
  await page.getByRole('button', { name: 'OK' }).click()
  // Under a denied permission, a click leads to a dialog and not to a save.
  expect(save).not.toHaveBeenCalled()

  await userDecides('notifications', 'granted')
  await expect.element(control).toBeChecked()
  await control.click()
  await expect.element(page.getByText('Not today')).toBeVisible()
  // The save was refused with 400, so the switch is on again.
  await expect.element(control).toBeChecked()
  expect(save).toHaveBeenCalledWith({ event_key: 'shared', channel: 'push', enabled: false })

  // Code -1 is no refusal: the settings fetched next already have the switch off, so it must stay
  // off.
  save.mockResolvedValue(answer(-1))
  fetch.mockResolvedValue(answer(200, [{ ...setting, enabled: false }]))
  await control.click()
  await expect.element(control).not.toBeChecked()
  // The first load and the retry were two calls, so a third shows that the settings were fetched
  // again.
  await vi.waitUntil(() => fetch.mock.calls.length > 2)
  // The switch was off before as well; the pause gives a late turning back time to show.
  await sleep(100)
  await expect.element(control).not.toBeChecked()
})
