import { asFailure, PhoneError } from '../failure'
import { fileAddress, readFile, writeFile } from '../files/files'
import { temporaryPathLike } from '../temporaryFiles'

export interface Compression {
  /** 1 to 100. */
  quality: number
  /** In px. Narrower pictures keep their size. */
  width: number
}

/**
 * Makes a smaller copy of a picture, the right way up, and gives its path. Rejects with a
 * `PhoneError` when the browser can't read the picture.
 */
export async function compressPicture(path: string, { quality, width }: Compression) {
  const drawing = await draw(await readFile(path), width)
  // JPEG knows no transparency: it would come out black.
  const [type, extension] = isTranslucent(drawing) ? ['image/png', 'png'] : ['image/jpeg', 'jpg']
  const picture = await drawing.canvas.convertToBlob({ type, quality: quality / 100 })
  const target = temporaryPathLike(path, extension)
  await writeFile(target, picture)
  return target
}

async function draw(picture: Blob, maxWidth: number) {
  const bitmap = await createImageBitmap(picture).catch((reason: unknown) => {
    throw new PhoneError(asFailure(reason).errMsg)
  })
  const scale = Math.min(1, maxWidth / bitmap.width)
  const width = Math.round(bitmap.width * scale)
  const height = Math.max(1, Math.round(bitmap.height * scale))
  const drawing = new OffscreenCanvas(width, height).getContext('2d', { willReadFrequently: true })
  if (!drawing) throw new PhoneError('the browser has no memory for the picture')
  drawing.imageSmoothingQuality = 'high'
  drawing.drawImage(bitmap, 0, 0, width, height)
  bitmap.close()
  return drawing
}

function isTranslucent(drawing: OffscreenCanvasRenderingContext2D) {
  const { width, height } = drawing.canvas
  const { data } = drawing.getImageData(0, 0, width, height)
  for (let alpha = 3; alpha < data.length; alpha += 4) if (data[alpha] !== 255) return true
  return false
}

/** Whether the browser can show the picture. It can also show drawings, which it doesn't compress. */
export async function isShowable(path: string): Promise<boolean> {
  const image = new Image()
  const shown = new Promise<boolean>((resolve) => {
    image.addEventListener('load', () => resolve(true))
    image.addEventListener('error', () => resolve(false))
  })
  image.src = await fileAddress(path)
  return shown
}
