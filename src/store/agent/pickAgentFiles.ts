import { translate } from '@/common/i18n'
import { fileBaseName } from '@/common/paths'
import { chooseImages, compressPickedImages, type ImageSource } from '@/common/pictures/pickImage'
import { showAppToast } from '@/common/toast'
import { chooseFiles } from '@/platform/choosers/choosers'
import { fileSize } from '@/platform/files/files'
import { isShowable } from '@/platform/media/compressPicture'

/** What the assistant takes, by extension. */
const mimeTypes: Record<string, string> = {
  pdf: 'application/pdf',
  doc: 'application/msword',
  docx: 'application/vnd.openxmlformats-officedocument.wordprocessingml.document',
  xls: 'application/vnd.ms-excel',
  xlsx: 'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet',
  ppt: 'application/vnd.ms-powerpoint',
  pptx: 'application/vnd.openxmlformats-officedocument.presentationml.presentation',
  jpg: 'image/jpeg',
  jpeg: 'image/jpeg',
  png: 'image/png',
}

/** "" for files that the assistant doesn't take. */
export function attachmentMimeType(name: string): string {
  const extension = name.slice(name.lastIndexOf('.') + 1).toLowerCase()
  return Object.hasOwn(mimeTypes, extension) ? (mimeTypes[extension] ?? '') : ''
}

export interface PickedFile {
  path: string
  name: string
  /** In bytes. */
  size: number
}

interface FilePick {
  kind: 'file' | ImageSource
  /** The most files. */
  count: number
  failureText: string
  cameraDenied: () => void
  /** Some of the files are of no use. They are left out. */
  unsupported: () => void
}

/** None when the user gives up. Rejects when the chooser fails. */
export async function pickAgentFiles(pick: FilePick): Promise<PickedFile[]> {
  const { kind, count, unsupported } = pick
  if (kind !== 'file') {
    const pictures = await compressPickedImages(await chooseImages(kind, pick))
    return pictures.map((path) => ({ path, name: fileBaseName(path), size: fileSize(path) }))
  }
  const { files, failure } = await chooseFiles(count)
  if (failure && failure.errCode !== 1101001 && !/cancel/i.test(failure.errMsg)) {
    throw new Error(failure.errMsg)
  }
  const known = files.filter(({ name }) => attachmentMimeType(name))
  if (known.length < files.length) unsupported()
  return readableAmong(known)
}

/** Without those that are empty, or pictures that can't be shown: the user learns which. */
async function readableAmong(files: PickedFile[]): Promise<PickedFile[]> {
  const readable: PickedFile[] = []
  const refused: string[] = []
  for (const file of files) {
    const isPicture = attachmentMimeType(file.name).startsWith('image/')
    const isReadable = file.size > 0 && (!isPicture || (await isShowable(file.path)))
    if (isReadable) readable.push(file)
    else refused.push(file.name)
  }
  if (refused.length) {
    const title = translate('export.unreadable', { names: refused.join(', ') })
    showAppToast({ title, duration: 3000 })
  }
  return readable
}
