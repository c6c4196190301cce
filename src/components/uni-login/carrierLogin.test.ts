/*
 * Tests the login popup where a carrier offers to sign in with one tap, and where there is none.
 * openPopup mounts it with isVisible as its model, so a test can tell whether the popup has closed
 * itself. The region and the vendors are set before each test, and the app and the user are
 * cleared after it.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { createApp, h, ref, type App } from 'vue'
import { vendorsAddress } from '@/common/hosts'
import { setAppLocale } from '@/common/i18n'
import { readStorage, writeStorage } from '@/platform/storage'
import { findVendorsAt } from '@/platform/vendors'
import { resetUser } from '@/store/userStore'
import { storedUserToken } from '@/store/workspaceSession'
import UniLogin from './uni-login.vue'

const tapButton = (name: string) => page.getByRole('button', { name, exact: true }).click()
const phoneForm = page.getByPlaceholder('Enter phone number')
const isVisible = ref(false)
let app: App

beforeEach(() => {
  setAppLocale('en-US')
  writeStorage('login_region', 'mainland')
  writeStorage('login_region_switch_unlocked', true)
  findVendorsAt(vendorsAddress)
})

function openPopup() {
  isVisible.value = true
  const setVisible = (visible: boolean) => void (isVisible.value = visible)
  // Reading isVisible inside the render function makes the popup follow its own updates.
  app = createApp(() => h(UniLogin, { visible: isVisible.value, 'onUpdate:visible': setVisible }))
  app.mount(document.body.appendChild(document.createElement('div')))
}

afterEach(async () => {
  app.unmount()
  resetUser()
  // A dialog can outlast the app while it leaves, and the next test would find its buttons.
  await vi.waitUntil(() => !document.querySelector('[role=dialog]'))
})

test('the carrier page leads to the form for a code by phone', async () => {
  openPopup()
  await tapButton('Other login methods')
  await expect.element(phoneForm).toBeVisible()
  // Changing to the other form keeps the popup open, unlike closing the carrier page.
  expect(isVisible.value).toBe(true)
})

test('who leaves the carrier page has left the login', async () => {
  openPopup()
  await tapButton('Close')
  await vi.waitUntil(() => !isVisible.value)
  expect(storedUserToken()).toBe('')
})

test('who signs in with the carrier has agreed to the terms', async () => {
  openPopup()
  await tapButton('One-tap mobile login')
  // The terms were not agreed to yet, so a question comes first; this one button both agrees and
  // signs in.
  await tapButton('Agree and log in')
  // The sign-in ends some time after the tap, so its trace in the storage is awaited before the
  // token is read.
  await vi.waitUntil(() => readStorage('lastLogin') === 'shanyan')
  expect(storedUserToken()).not.toBe('')
  expect(readStorage('login_agreement_checked')).toBe(true)
})

test('without a carrier, the form for a code by phone is there at once', async () => {
  // Replaces the vendors set in beforeEach, and has to come before the popup opens.
  findVendorsAt(() => '')
  openPopup()
  await expect.element(phoneForm).toBeVisible()
})
