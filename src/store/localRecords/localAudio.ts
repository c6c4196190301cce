import { extractSound } from '@/common/records/soundExtraction'
import type { RecordingItem } from '@/common/types/recording'
import { logFor } from '@/platform/log'
import { getFilePath } from '@/platform/plugins/ts-filePathConvert'
import { isConnected } from '@/platform/plugins/ts-networkInfo'
import { convertWavToM4aAsync, nativeLocalFileSize } from '@/platform/plugins/ts-utils'
import { hasLoginToken } from '../userStore'
import { patchRecord } from './localList'

const { log } = logFor('store/listStore', '[LocalUpload]')

/** A file that can be uploaded from where it lies. */
export interface UploadAudio {
  path: string
  /** In bytes. */
  size: number
}

/** The audio of a record: the prepared file, or else the one that was recorded or chosen. */
export function resolveRecordAudio(record: RecordingItem): UploadAudio | undefined {
  return resolveUploadAudio(record.file_path) ?? resolveUploadAudio(record.origin_path)
}

/**
 * Files are never copied for an upload: each that was chosen has a folder of its own, so that two of
 * the same name stay two.
 */
function resolveUploadAudio(address: string): UploadAudio | undefined {
  const path = getFilePath(address)
  const size = path ? nativeLocalFileSize(path) : 0
  if (size > 0) return { path, size }
  if (address) log('no usable audio:', address)
  return undefined
}

/** "" when there is nothing in the file. */
export function usableTranscriptPath(path: string): string {
  return resolveUploadAudio(path)?.path ?? ''
}

/** The files that are being converted. */
const convertingPaths = new Set<string>()

export function isConverting({ origin_path }: RecordingItem): boolean {
  return convertingPaths.has(origin_path)
}

/** Makes an m4a file of a raw recording. One that can't be converted is uploaded as it is. */
export async function convertRecordAudio({ id, origin_path: origin }: RecordingItem) {
  if (!origin || convertingPaths.has(origin)) return
  convertingPaths.add(origin)
  patchRecord(id, { status: 'transformation' })
  const converted = await extractSound(origin, convertWavToM4aAsync)
  convertingPaths.delete(origin)
  const isUploadNext = isConnected() && hasLoginToken()
  const status = isUploadNext ? 'transformation' : 'warning'
  patchRecord(id, { file_path: converted || origin, status: converted ? status : 'waiting' })
}
