import { fileSize } from '@/platform/files/files'
import { asFailure } from '@/platform/failure'
import { logFor } from '@/platform/log'
import { isConnected } from '@/platform/plugins/ts-networkInfo'
import { extractAudioFromVideoAsync } from '@/platform/plugins/ts-videoProcess'
import { createLocalRecord } from '@/store/listStore'
import { userInfo } from '@/store/userInfo'
import { fileExtension } from '../paths'
import type { NewRecordingEntry } from '../types/recording'

const { warn } = logFor('common/importedFiles', '[import]')

export const videoFileExtensions = ['mp4', 'wmv', 'm4v', 'rmvb', 'dat', 'mov', 'mkv', 'webm']

const soundFileExtensions = 'mp3 wav m4a wma aac ogg amr fac flac opus'.split(' ')

export const importFileExtensions = [...soundFileExtensions, ...videoFileExtensions]

/** A file that lies on this phone already. */
export interface ImportedFile {
  path: string
  name: string
  size: number
}

export function isImportable({ path }: { path: string }): boolean {
  return importFileExtensions.includes(fileExtension(path).toLowerCase())
}

export function isVideo({ path }: { path: string }): boolean {
  return videoFileExtensions.includes(fileExtension(path).toLowerCase())
}

/** The sound of a video; the video itself when the phone can't take it out. */
export async function soundOf(video: ImportedFile): Promise<ImportedFile> {
  const path = await extractSound(video.path)
  const size = fileSize(path)
  if (size <= 0) return video
  return { path, name: `${video.name.replace(/(?<=.)\.[^.]*$/, '')}.m4a`, size }
}

function extractSound(path: string): Promise<string> {
  return new Promise((resolve) => {
    const fail = (reason: string) => {
      warn('the video is imported as it is:', reason)
      resolve('')
    }
    extractAudioFromVideoAsync(
      path,
      (success, soundPath, error) => (success && soundPath ? resolve(soundPath) : fail(error)),
      (failure) => fail(asFailure(failure).errMsg),
    )
  })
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
