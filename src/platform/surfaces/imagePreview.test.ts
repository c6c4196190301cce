/*
 * Opens the picture viewer through previewImages, which answers undefined once it shows and a
 * failure otherwise. A back press answers true when an open surface took it, so the tests use it
 * both to close the viewer and to find out whether one is left.
 */
import { expect, test, vi } from 'vitest'
import { page } from 'vitest/browser'
import { doubleTap, middleOf } from '@/testing/touch'
import { pressBackOnSurfaces } from '../backPress'
import { writeFile } from '../files/files'
import { previewImages } from './imagePreview'

// Loaded before any test runs, so the viewer meets these styles already in place.
await import('../phone.css')

test('a double tap shows a picture once, also while the viewer is still loading', async () => {
  const thumbnail = document.createElement('img')
  thumbnail.src = '/static/icon.svg'
  const openings: Promise<unknown>[] = []
  const open = () => openings.push(previewImages({ urls: ['/static/icon.svg'] }))
  thumbnail.addEventListener('click', open)
  document.body.append(thumbnail)
  await doubleTap(middleOf(thumbnail))
  // The click may come only after the taps are over.
  await vi.waitUntil(() => openings.length > 0)
  await Promise.all(openings)
  // A second viewer would take the second back press as well.
  expect(pressBackOnSurfaces()).toBe(true)
  expect(pressBackOnSurfaces()).toBe(false)
  thumbnail.remove()
})

test('shows pictures from the web and from files, and closes on a back press', async () => {
  const canvas = new OffscreenCanvas(40, 30)
  // Chromium refuses to turn a canvas into a blob before it has a context.
  canvas.getContext('2d')
  await writeFile('/cache/drawing.png', await canvas.convertToBlob())
  const urls = ['/static/icon.svg', '/cache/drawing.png']
  // The index counts from 0, so 1 shows as "2 / 2".
  expect(await previewImages({ urls, current: 1 })).toBeUndefined()
  await expect.element(page.getByText('2 / 2')).toBeVisible()
  // The width of the canvas proves that the stored file was really decoded.
  await expect.poll(() => [...document.images].map((image) => image.naturalWidth)).toContain(40)

  expect(pressBackOnSurfaces()).toBe(true)
  await expect.element(page.getByText('2 / 2')).not.toBeInTheDocument()
})

test('the viewer leaves the look of the app alone', async () => {
  const field = document.createElement('input')
  document.body.append(field)
  expect(await previewImages({ urls: ['/static/icon.svg'] })).toBeUndefined()
  const fontOf = (element: Element) => {
    const { fontFamily, fontSize } = getComputedStyle(element)
    return [fontFamily, fontSize]
  }
  const font = fontOf(document.documentElement)
  // Browsers give inputs a font of their own, so this holds only while the styles of the app still
  // apply.
  expect([document.body, field].map(fontOf)).toEqual([font, font])
  expect(pressBackOnSurfaces()).toBe(true)
  field.remove()
})

test('says why there is nothing to show', async () => {
  expect(await previewImages({ urls: [] })).toMatchObject({ errCode: -1 })
})
