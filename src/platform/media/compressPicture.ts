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
  const drawing = draw(await openPicture(path, width))
  // JPEG knows no transparency: it would come out black.
  const [type, extension] = isTranslucent(drawing) ? ['image/png', 'png'] : ['image/jpeg', 'jpg']
  const picture = await drawing.canvas.convertToBlob({ type, quality: quality / 100 })
  const target = temporaryPathLike(path, extension)
  await writeFile(target, picture)
  return target
}

interface OpenPicture {
  image: ImageBitmap | HTMLImageElement
  /** As which it is drawn. */
  width: number
  height: number
}

async function openPicture(path: string, maxWidth: number): Promise<OpenPicture> {
  try {
    const image = await createImageBitmap(await readFile(path))
    return { image, ...scaled(image, Math.min(1, maxWidth / image.width)) }
  } catch {
    return openDrawing(path, maxWidth)
  }
}

/** Browsers read vector drawings only as images. These are sharp in any size, whatever their own is. */
async function openDrawing(path: string, longestSide: number): Promise<OpenPicture> {
  const image = new Image()
  image.src = await fileAddress(path)
  await image.decode().catch((reason: unknown) => {
    throw new PhoneError(asFailure(reason).errMsg)
  })
  return { image, ...scaled(image, longestSide / Math.max(image.width, image.height)) }
}

function scaled({ width, height }: { width: number; height: number }, scale: number) {
  return {
    width: Math.max(1, Math.round(width * scale)),
    height: Math.max(1, Math.round(height * scale)),
  }
}

function draw({ image, width, height }: OpenPicture) {
  const drawing = new OffscreenCanvas(width, height).getContext('2d', { willReadFrequently: true })
  if (!drawing) throw new PhoneError('the browser has no memory for the picture')
  drawing.imageSmoothingQuality = 'high'
  drawing.drawImage(image, 0, 0, width, height)
  if (image instanceof ImageBitmap) image.close()
  return drawing
}

function isTranslucent(drawing: OffscreenCanvasRenderingContext2D) {
  const { width, height } = drawing.canvas
  const { data } = drawing.getImageData(0, 0, width, height)
  for (let alpha = 3; alpha < data.length; alpha += 4) if (data[alpha] !== 255) return true
  return false
}

/** Whether the browser can show the picture. It can also show some that are too large to compress. */
export async function isShowable(path: string): Promise<boolean> {
  const image = new Image()
  const shown = new Promise<boolean>((resolve) => {
    image.addEventListener('load', () => resolve(true))
    image.addEventListener('error', () => resolve(false))
  })
  image.src = await fileAddress(path)
  return shown
}
