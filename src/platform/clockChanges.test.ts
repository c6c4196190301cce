/*
 * Moves the phone's clock back and forth between clicks and checks that a Vue listener still gets
 * each one.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import { h } from 'vue'
import { draw } from '@/testing/draw'
import { allowClockChanges } from './clockChanges'

test('a tap counts also after the clock of the phone was set back', () => {
  allowClockChanges()
  const tapped = vi.fn<() => void>()
  const button = () => h('button', { onClick: tapped }, 'Record')
  // Vue stamps an event at its first listener and compares the time at later ones. Without the
  // outer listener, the button's would come first and never be held back.
  draw({ render: () => h('div', { onClickCapture() {} }, [button()]) }, {})

  const now = Date.now()
  vi.useFakeTimers({ toFake: ['Date'] })
  onTestFinished(() => void vi.useRealTimers())
  // In minutes from the start: after 60, the clock falls back twice, and 30 is forward again but
  // still earlier than 60.
  for (const [place, minutes] of [0, 60, -60, -120, 30].entries()) {
    vi.setSystemTime(now + 1000 + minutes * 60_000)
    document.querySelector('button')?.click()
    expect(tapped).toHaveBeenCalledTimes(place + 1)
  }
})
