import { fileSize } from '@/platform/files/files'
import { isConnected } from '@/platform/plugins/ts-networkInfo'
import { extractAudioFromVideoAsync } from '@/platform/plugins/ts-videoProcess'
import { createLocalRecord } from '@/store/listStore'
import { userInfo } from '@/store/userInfo'
import { translate } from '../i18n'
import { fileExtension } from '../paths'
import type { NewRecordingEntry } from '../types/recording'
import { extractSound } from './soundExtraction'

export const videoFileExtensions = ['mp4', 'wmv', 'm4v', 'rmvb', 'dat', 'mov', 'mkv', 'webm']

const soundFileExtensions = 'mp3 wav m4a wma aac ogg amr fac flac opus'.split(' ')

export const importFileExtensions = [...soundFileExtensions, ...videoFileExtensions]

/** A file that lies on this phone already. */
export interface ImportedFile {
  path: string
  name: string
  size: number
}

/** 5 GiB. The service takes no larger ones. */
const maxImportFileBytes = 5_368_709_120

export const isTooLarge = ({ size }: { size: number }) => size > maxImportFileBytes

/** What to tell when so many of the chosen files are too large. */
export function tooLargeText(count: number, chosen: number): string {
  return chosen === 1
    ? translate('export.maxSizeSingleAlert')
    : translate('export.maxSizeBatchFiltered', { count })
}

export function isImportable({ name }: { name: string }): boolean {
  return importFileExtensions.includes(fileExtension(name).toLowerCase())
}

export function isVideo({ name }: { name: string }): boolean {
  return videoFileExtensions.includes(fileExtension(name).toLowerCase())
}

/** The sound of a video; the video itself when the phone can't take it out. */
export async function soundOf(video: ImportedFile): Promise<ImportedFile> {
  const path = await extractSound(video.path, extractAudioFromVideoAsync)
  const size = fileSize(path)
  if (size <= 0) return video
  return { path, name: `${video.name.replace(/(?<=.)\.[^.]*$/, '')}.m4a`, size }
}

/** Makes a record of this phone. It goes out at once where that is possible. */
export function addImportedRecord(entry: NewRecordingEntry) {
  const canUpload = isConnected() && userInfo.isLogin
  return createLocalRecord({
    ...entry,
    file_path: entry.origin_path,
    status: canUpload ? entry.status : 'waiting',
  })
}
