import { sleep } from '../sleep'

/** In ms. */
const patience = 10_000
const retryAfter = 50

/** The page before this one may hold a file for a moment longer: its worker ends after it. */
export async function openForWriting(
  folder: FileSystemDirectoryHandle,
  name: string,
  options?: FileSystemGetFileOptions,
): Promise<FileSystemSyncAccessHandle> {
  const file = await folder.getFileHandle(name, options)
  const giveUpAt = performance.now() + patience
  for (;;) {
    try {
      return await file.createSyncAccessHandle()
    } catch (error) {
      if (!isNamed(error, 'NoModificationAllowedError') || performance.now() > giveUpAt) throw error
      await sleep(retryAfter)
    }
  }
}

export function isNamed(error: unknown, name: string) {
  return error instanceof DOMException && error.name === name
}
