import { choosePictures } from '@/platform/choosers/choosers'
import type { Failure } from '@/platform/failure'
import { deleteFile } from '@/platform/files/files'
import { logFor } from '@/platform/log'
import { isShowable } from '@/platform/media/compressPicture'
import { showActionSheet } from '@/platform/surfaces/actionSheet'
import { isCameraPermissionDenial } from './cameraPermission'
import { compressImage } from './compressImage'
import { translate } from '../i18n'
import { fileBaseName } from '../paths'
import { showAppToast, showAppWait } from '../toast'

export type ImageSource = 'camera' | 'album'

export interface ImagePick {
  /** The most pictures in one pick. */
  count: number
  /** Said when a pick fails, but not when the user gives it up; "" says nothing. */
  failureText: string
  /** Runs in place of that text when the user has forbidden the camera. */
  cameraDenied?: () => void
  /** Runs as soon as pictures are chosen: large ones take a moment to become small. */
  chosen?: (paths: Promise<string[]>) => void
}

const { warn } = logFor('common/pickImage', '[pickImage]')

/**
 * Asks the user for the camera or the album and gives the paths of small copies of the pictures.
 * There are none when the user gives up or the pick fails. Never rejects.
 */
export async function pickImages(
  pick: ImagePick & { cameraLabel: string; albumLabel: string },
): Promise<string[]> {
  const { picked } = showActionSheet({
    items: [pick.cameraLabel, pick.albumLabel],
    cancelText: translate('app.cancelText'),
  })
  const source = (['camera', 'album'] as const)[await picked]
  const large = source ? await chooseImages(source, pick) : []
  const small = compressPickedImages(large)
  if (large.length) pick.chosen?.(small)
  return small
}

/** Gives the paths of the pictures as they are. Never rejects. */
export async function chooseImages(source: ImageSource, pick: ImagePick): Promise<string[]> {
  const { files, failure } = await choosePictures(pick.count, source)
  if (failure) explain(failure, source, pick)
  return files.map(({ path }) => path)
}

/**
 * One after the other: a phone's memory holds few large pictures at once. The small copy takes the
 * place of the large one. Pictures that this browser can't show are left out, and the user learns why.
 */
export function compressPickedImages(paths: string[]): Promise<string[]> {
  return showAppWait(compressAll(paths))
}

async function compressAll(paths: string[]): Promise<string[]> {
  const small: string[] = []
  const refused: string[] = []
  for (const path of paths) {
    const copy = await compressImage(path)
    const picture = copy !== path || (await isShowable(path)) ? copy : ''
    if (picture) small.push(picture)
    else refused.push(fileBaseName(path))
    if (picture !== path) deleteFile(path)
  }
  if (refused.length) {
    const title = translate('feedback.unshowable', { names: refused.join(', ') })
    showAppToast({ title, duration: 3000 })
  }
  return small
}

function explain(failure: Failure, source: ImageSource, { failureText, cameraDenied }: ImagePick) {
  warn('chooseImage failed:', failure.errMsg)
  if (cameraDenied && isCameraPermissionDenial(source, failure.errCode)) cameraDenied()
  else if (failureText && !isCancellation(failure, source)) showAppToast({ title: failureText })
}

/** Systems say in different ways that the user gave up. */
function isCancellation({ errCode, errMsg }: Failure, source: ImageSource): boolean {
  const message = errMsg.toLowerCase()
  if (errCode === 1101001) return true
  if (errCode === 1101008 && source === 'camera' && message === 'camera error') return true
  return ['cancel', '取消', 'resultcode is wrong'].some((word) => message.includes(word))
}
