import { h } from 'vue'
import { asFailure, PhoneError, type Failure } from '../failure'
import { fileAddress, fileExists } from '../files/files'
import { ignoreSecondTap } from '../secondTap'
import { openModal } from './systemLayer'

export interface ImagePreview {
  /** Web addresses or paths of local files. */
  urls: string[]
  /** The index of the picture to start with. */
  current?: number
  /** After the last picture comes the first. */
  loop?: boolean
}

/** Answers once the pictures show, or why they can't. */
export async function previewImages(preview: ImagePreview): Promise<Failure | undefined> {
  const { urls, current = 0, loop = false } = preview
  if (!urls.length) return new PhoneError('there is no picture to show')
  ignoreSecondTap()
  try {
    const images = await Promise.all(urls.map(pictureAddress))
    const { default: PictureViewer } = await import('./PictureViewer.vue')
    const close = () => surface.close()
    const viewer = { images, start: urls[current] ? current : 0, loop, onClose: close }
    const surface = openModal(() => h(PictureViewer, viewer), close)
    return undefined
  } catch (reason) {
    return asFailure(reason)
  }
}

async function pictureAddress(url: string): Promise<string> {
  return fileExists(url) ? fileAddress(url) : url
}
