/*
 * Draws a record card in a real browser page and checks what it tells its host for taps, a slider
 * drag and a picture that fails to load. The tests go through drawCard, which lays their changes
 * over one base record and returns a single spy. That spy gets the name of the event along with
 * its payload, so one assertion covers which events came, in what order and for which record.
 */
import { expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { setAppLocale } from '@/common/i18n'
import { selectHomeTexts } from '@/common/i18n/homeTexts'
import { personalWorkspaceTheme } from '@/common/workspaceTheme'
import { draw } from '@/testing/draw'
import { middleOf, putFinger, swipe } from '@/testing/touch'
import RecordFileCard from './record-file-card.vue'

/**
 * The expected texts below follow from these values: five key points lead to "+3 more details",
 * and 200 seconds to "03:20".
 */
const file = {
  id: 'aud_1',
  kind: 'online',
  title: 'Weekly sync',
  metadata: 'Recording · 1h 2m',
  keyPoints: ['one', 'two', 'three', 'four', 'five'],
  attachmentImages: [],
  attachmentPreviewImages: [],
  aiMessageCount: 0,
  canPlay: true,
  canManage: true,
  elapsed: '00:00',
  duration: '03:20',
  durationSeconds: 200,
  progress: 0,
  statusText: '',
  statusAction: '',
}

function drawCard(changes: object = {}) {
  setAppLocale('en-US')
  const told = vi.fn<(event: string, payload: unknown) => void>()
  const events = ['openFile', 'fileMenu', 'playFile', 'seekFile', 'fileAction', 'showPoints']
  // Vue takes listeners as props, so 'openFile' becomes onOpenFile. An event that is missing from
  // the list above never reaches the spy.
  const listeners = events.map((name) => [
    `on${name[0]?.toUpperCase()}${name.slice(1)}`,
    (payload: unknown) => told(name, payload),
  ])
  const given = { copy: selectHomeTexts('en-US'), theme: personalWorkspaceTheme }
  draw(RecordFileCard, {
    file: { ...file, ...changes },
    ...given,
    ...Object.fromEntries(listeners),
  })
  return told
}

test('each part of a card tells one thing', async () => {
  const told = drawCard({ statusText: 'Submit', statusAction: 'sync' })
  // Two of the five points are drawn, so the third is absent and the button counts three more.
  await expect.element(page.getByText('three')).not.toBeInTheDocument()
  for (const name of ['Weekly sync', 'More', 'Play', 'Submit', '+3 more details']) {
    await page.getByRole('button', { name, exact: true }).click()
  }
  const events = ['openFile', 'fileMenu', 'playFile', 'fileAction', 'showPoints']
  // The events stand in the order of the clicks. The exact match also shows that a tap on a button
  // does not open the file as well.
  expect(told.mock.calls).toEqual(events.map((event) => [event, 'aud_1']))
})

test('a single further point is counted as one', async () => {
  drawCard({ keyPoints: ['one', 'two', 'three'] })
  await expect
    .element(page.getByRole('button', { name: '+1 more detail', exact: true }))
    .toBeVisible()
})

test.each([
  ['can not be played', { canPlay: false }, 'Play'],
  [
    'is sent already',
    { statusText: 'Submit', statusAction: 'sync', statusLoading: true },
    'Submit',
  ],
])('a card that %s ignores that tap', async (_, changes, name) => {
  const told = drawCard(changes)
  // The label may be plain text or the name of a button, so either will do. Without force, the
  // click would wait for a disabled button to become enabled.
  await page
    .getByText(name, { exact: true })
    .or(page.getByRole('button', { name }))
    .click({ force: true })
  // The tap may still reach the card around the label and open the file, which is allowed here.
  expect(told.mock.calls.filter(([event]) => event !== 'openFile')).toEqual([])
})

test('what is about to play can be stopped', async () => {
  const told = drawCard({ loading: true })
  await page.getByRole('button', { name: 'Pause' }).click()
  expect(told).toHaveBeenCalledExactlyOnceWith('playFile', 'aud_1')
})

test('the slider seeks when it is released, and not when the finger is taken from it', async () => {
  const told = drawCard({ playbackActive: true, seekable: true })
  await expect.element(page.getByRole('slider')).toBeInTheDocument()
  const slider = document.querySelector('.slider .slider') ?? document.body
  const { x, y } = middleOf(slider)
  const left = slider.getBoundingClientRect().left + 10

  const finger = await putFinger({ x: left, y })
  await finger.moveTo({ x })
  // The middle of the slider is 50% of 200 seconds, so 100 seconds or 01:40 is shown while the
  // finger is still down.
  await expect.element(page.getByText('01:40 / 03:20')).toBeVisible()
  // A browser sends pointercancel when it takes a touch over, for example to scroll. The lift that
  // follows must not seek.
  slider.dispatchEvent(new PointerEvent('pointercancel', { bubbles: true }))
  await finger.lift()
  expect(told).not.toHaveBeenCalled()

  await swipe({ x: left, y }, { x })
  // Being called exactly once also shows that the cancelled drag left no late seek behind.
  await vi.waitFor(() =>
    expect(told).toHaveBeenCalledExactlyOnceWith('seekFile', { id: 'aud_1', progress: 50 }),
  )
})

test('a sender’s picture that is missing is replaced', async () => {
  const sharedBy = { name: 'Lena', avatar: '/missing.png', account: 'lena@example.com' }
  drawCard({ kind: 'shared', sharedBy })
  const picture = document.querySelector<HTMLImageElement>('.sender img')
  await vi.waitFor(() => expect(picture?.getAttribute('src')).toBe('/static/photo-1.png'))
})
