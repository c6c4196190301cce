/*
 * Drives the permission dialogs through the methods of the component: checkAudioPermission asks
 * the browser for the microphone, and showPermissionDenied explains a right that is named to it.
 * The answers land in the shared events list, which is emptied before each test, so their order
 * and number can be compared.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { setAppLocale } from '@/common/i18n'
import { pressBackOnSurfaces } from '@/platform/backPress'
import { drawDriven } from '@/testing/draw'
import UniAppAuthorize from './uni-appAuthorize.vue'

const events: string[] = []
const listeners = {
  onSuccessAduio: () => events.push('microphone'),
  onHandleCancel: () => events.push('cancel'),
}
const title = (name: string) => page.getByRole('heading', { name })
const button = (name: string) => page.getByRole('button', { name })

beforeEach(() => {
  setAppLocale('en-US')
  events.length = 0
})

test('a refused microphone is explained, and the way to the settings shown', async () => {
  const refusal = new DOMException('Permission denied', 'NotAllowedError')
  // Only the first request is refused. The last check of this test reaches the browser's own
  // getUserMedia, which has to grant the microphone.
  vi.spyOn(navigator.mediaDevices, 'getUserMedia').mockRejectedValueOnce(refusal)
  const flow = drawDriven(UniAppAuthorize, listeners)
  await flow.checkAudioPermission()
  await expect.element(title('Microphone access')).toBeVisible()
  await button('Cancel').click()
  await expect.element(title('Microphone access')).not.toBeInTheDocument()
  expect(events).toEqual(['cancel'])

  flow.showPermissionDenied('camera')
  await expect.element(title('Camera access')).toBeVisible()
  await button('Settings').click()
  await expect.element(title('Camera access')).not.toBeInTheDocument()
  await expect.element(page.getByText('Allow access in your browser')).toBeVisible()
  await button('OK').click()
  // The way to the settings is no refusal, so the list still holds just the first cancel.
  expect(events).toEqual(['cancel'])

  await flow.checkAudioPermission()
  expect(events).toEqual(['cancel', 'microphone'])
})

test('a back press refuses', async () => {
  const flow = drawDriven(UniAppAuthorize, listeners)
  flow.showPermissionDenied('notification')
  await expect.element(title('Notification permission')).toBeVisible()
  // True means that an open surface took the back press.
  expect(pressBackOnSurfaces()).toBe(true)
  await expect.element(title('Notification permission')).not.toBeInTheDocument()
  expect(events).toEqual(['cancel'])
})

test('asks for the right to install once at a time', async () => {
  const flow = drawDriven(UniAppAuthorize, listeners)
  // The second round shows that an answered question can be asked again.
  for (const answers of [1, 2]) {
    flow.showPermissionDenied('install')
    // If this second call opened a dialog of its own, one would remain after the single Cancel and
    // the wait for none would fail.
    flow.showPermissionDenied('install')
    await expect.element(page.getByRole('dialog', { name: 'Install permission' })).toBeVisible()
    await button('Cancel').click()
    await vi.waitFor(() => expect(events).toHaveLength(answers))
    await expect.element(page.getByRole('dialog')).not.toBeInTheDocument()
  }
})
