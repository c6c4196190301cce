import { expect, test } from 'vitest'
import { page } from 'vitest/browser'
import { pressBackOnSurfaces } from '../backPress'
import { writeFile } from '../files/files'
import { previewImages } from './imagePreview'

test('shows pictures from the web and from files, and closes on a back press', async () => {
  const canvas = new OffscreenCanvas(40, 30)
  canvas.getContext('2d')
  await writeFile('/cache/drawing.png', await canvas.convertToBlob())
  const urls = ['/static/icon.svg', '/cache/drawing.png']
  expect(await previewImages({ urls, current: 1 })).toBeUndefined()
  await expect.element(page.getByText('2 / 2')).toBeVisible()
  await expect.poll(() => [...document.images].map((image) => image.naturalWidth)).toContain(40)

  expect(pressBackOnSurfaces()).toBe(true)
  await expect.element(page.getByText('2 / 2')).not.toBeInTheDocument()
})

test('says why there is nothing to show', async () => {
  expect(await previewImages({ urls: [] })).toMatchObject({ errCode: -1 })
})
