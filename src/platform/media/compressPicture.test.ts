import { expect, test } from 'vitest'
import { openFiles, readFile, writeFile } from '../files/files'
import { compressPicture } from './compressPicture'

await openFiles()

test.for([
  { width: 2000, height: 1000, becomes: [1280, 640] },
  { width: 300, height: 500, becomes: [300, 500] },
])('a picture of $width × $height becomes $becomes', async ({ width, height, becomes }) => {
  const { path, size } = await compress(await paint(width, height, 'image/jpeg'))
  expect(path).toMatch(/\/photo\.1\.jpg$/)
  expect(size).toEqual(becomes)
})

test('a picture taken sideways comes out upright', async () => {
  const { size, colourAt } = await compress(turned(await paint(2000, 1600, 'image/jpeg')))
  expect(size).toEqual([1280, 1600])
  expect(colourAt(100, 1500)).toBe('red')
  expect(colourAt(1200, 100)).toBe('empty')
})

test('a transparent picture stays transparent', async () => {
  const { path, colourAt } = await compress(await paint(2000, 1000, 'image/png'))
  expect(path).toMatch(/\.png$/)
  expect(colourAt(100, 500)).toBe('empty')
  expect(colourAt(1200, 500)).toBe('red')
})

test('a vector drawing becomes a picture that is shown under any name', async () => {
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 2 1"><path d="M1 0h1v1H1" fill="red"/></svg>`
  const { path, size, colourAt } = await compress(new Blob([svg]), 'svg')
  expect(path).toMatch(/\.png$/)
  expect(size).toEqual([1280, 640])
  expect([colourAt(630, 320), colourAt(650, 320)]).toEqual(['empty', 'red'])
})

test('a broken picture is refused', async () => {
  await expect(compress(new Blob(['not a picture']))).rejects.toHaveProperty('errCode')
})

async function compress(picture: Blob, extension = 'heic') {
  const source = `/cache/photo.1.${extension}`
  await writeFile(source, picture)
  const path = await compressPicture(source, { quality: 80, width: 1280 })
  const bitmap = await createImageBitmap(await readFile(path))
  const drawing = drawingOf(bitmap.width, bitmap.height)
  drawing.drawImage(bitmap, 0, 0)
  const colourAt = (x: number, y: number) => {
    const [red = 0] = drawing.getImageData(x, y, 1, 1).data
    return red > 200 ? 'red' : 'empty'
  }
  return { path, size: [bitmap.width, bitmap.height], colourAt }
}

/** The right half is red, the left one empty. */
function paint(width: number, height: number, type: string) {
  const drawing = drawingOf(width, height)
  drawing.fillStyle = 'red'
  drawing.fillRect(width / 2, 0, width / 2, height)
  return drawing.canvas.convertToBlob({ type })
}

/** Says, as cameras do, that the picture must be turned to the right by a quarter. */
function turned(jpeg: Blob) {
  const exif = 'ffe10022 457869660000 4d4d002a00000008 0001 011200030000000100060000 00000000'
  const bytes = exif.replaceAll(' ', '').match(/../g) ?? []
  const note = Uint8Array.from(bytes, (byte) => Number.parseInt(byte, 16))
  return new Blob([jpeg.slice(0, 2), note, jpeg.slice(2)])
}

function drawingOf(width: number, height: number) {
  const drawing = new OffscreenCanvas(width, height).getContext('2d')
  if (!drawing) throw new Error('no canvas')
  return drawing
}
