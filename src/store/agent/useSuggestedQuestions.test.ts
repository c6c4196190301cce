/*
 * Opens the composable offline and checks that its list fills by itself once the network is back.
 */
import { expect, test, vi } from 'vitest'
import { lookAtNetwork } from '@/platform/network'
import { draw } from '@/testing/draw'
import { loseAnswer } from '@/testing/loseAnswer'
import { useSuggestedQuestions } from './useSuggestedQuestions'

test('a chat that was opened without a network offers its questions as soon as there is one', async () => {
  const isOnline = vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false)
  loseAnswer('GET', 'hosts/ping')
  await lookAtNetwork()
  const offered = vi.fn<() => number>()
  // Nobody signs in here: 'ai' is the category that is loaded without a login.
  const chat = {
    setup() {
      const questions = useSuggestedQuestions(
        () => 'ai',
        () => true,
      )
      offered.mockImplementation(() => questions.value.length)
      return () => null
    },
  }
  draw(chat, {})
  // Makes sure that the questions below come from the return of the network.
  expect(offered()).toBe(0)

  isOnline.mockReturnValue(true)
  await lookAtNetwork()
  await expect.poll(offered).toBeGreaterThan(0)
})
