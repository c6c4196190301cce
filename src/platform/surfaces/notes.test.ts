/*
 * Checks the surfaces that only tell something or ask for patience: toasts, the loading indicator
 * and the sign for work that can be cancelled. They are shown and hidden by plain function calls
 * on shared state, so each test has to end with them gone.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { middleOf, tap } from '@/testing/touch'
import { pressBackOnSurfaces } from '../backPress'
import { sleep } from '../sleep'
import { hideLoading, showCancellable, showLoading } from './loading'
import { showToast } from './toast'

test('a new toast takes the place and the time of the old one', async () => {
  showToast({ title: 'First', duration: 200 })
  showToast({ title: 'Second', position: 'bottom' })
  // Past the 200 ms of the first toast, well before the 1500 ms that the second gets by default: a
  // timer left over from the first would have hidden both by now.
  await sleep(450)
  expect(
    page
      .getByRole('alert')
      .elements()
      .map((toast) => toast.textContent),
  ).toEqual(['Second'])
  await expect.element(page.getByRole('alert')).not.toBeInTheDocument()
})

test('the loading indicator blocks touches and the back press, unless it has no mask', async () => {
  const button = document.createElement('button')
  const tapped = vi.fn<() => void>()
  button.addEventListener('click', tapped)
  document.body.append(button)
  const tapButton = () => tap(middleOf(button))

  hideLoading()
  showLoading({ title: 'Uploading' })
  await tapButton()
  expect(tapped).not.toHaveBeenCalled()
  expect(pressBackOnSurfaces()).toBe(true)

  showLoading({ title: 'Almost done', mask: false })
  // The tap must wait until the new state is drawn, or it could still hit the mask.
  await expect.element(page.getByRole('alert')).toHaveTextContent('Almost done')
  await tapButton()
  await vi.waitFor(() => expect(tapped).toHaveBeenCalledOnce())
  expect(pressBackOnSurfaces()).toBe(false)

  hideLoading()
  hideLoading()
  await expect.element(page.getByRole('alert')).not.toBeInTheDocument()
  button.remove()
})

test('who waits long can go on while the work ends by itself', async () => {
  // Must come before the indicator shows, so that its wait runs on the fake clock.
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  const goOn = page.getByRole('button', { name: 'Continue in background' })
  showLoading({ title: 'Deleting' })
  expect(pressBackOnSurfaces()).toBe(true)
  // Longer than `patience`, which is 8000 ms.
  await vi.advanceTimersByTimeAsync(10_000)
  await goOn.click()
  expect(pressBackOnSurfaces()).toBe(false)

  showLoading({ title: 'Deleting' })
  await vi.advanceTimersByTimeAsync(10_000)
  // The first press is taken and ends the wait; the second finds nothing left to close.
  expect([pressBackOnSurfaces(), pressBackOnSurfaces()]).toEqual([true, false])
})

test('of two things that are waited for, one shows', async () => {
  const [loading, checking] = [page.getByText('Sending'), page.getByText('Checking')]
  showLoading({ title: 'Sending' })
  const hideSign = showCancellable('Checking', () => {})
  await expect.element(checking).toBeVisible()
  await expect.element(loading).not.toBeVisible()
  // The loading indicator was only covered: it returns without another call to show it.
  hideSign()
  await expect.element(loading).toBeVisible()
  hideLoading()
})
