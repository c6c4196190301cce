import { open, rename, rm, writeFile } from 'node:fs/promises'
import { dirname } from 'node:path'

/** Puts a text in the place of a file. Whenever the machine stops, the file is the old or the new one. */
export async function replaceFile(path: string, pieces: Iterable<string>) {
  const next = `${path}.new`
  try {
    await writeFile(next, pieces, { mode: 0o600, flush: true })
    await rename(next, path)
  } catch (error) {
    await rm(next, { force: true })
    throw error
  }
  await syncFolder(dirname(path))
}

/** Puts a text behind the first `size` bytes of a file, or leaves just these. Gives the new size. */
export async function extendFile(path: string, size: number, text: string) {
  const bytes = Buffer.from(text)
  const file = await open(path, 'r+')
  try {
    // A killed service may have left half a text there.
    await file.truncate(size)
    for (let done = 0; done < bytes.length;) {
      const { bytesWritten } = await file.write(bytes, done, undefined, size + done)
      done += bytesWritten
    }
    await file.datasync()
  } catch (error) {
    await file.truncate(size)
    throw error
  } finally {
    await file.close()
  }
  return size + bytes.length
}

/** A new or renamed file is only sure to be found again once its folder is on disk as well. */
export async function syncFolder(folder: string) {
  if (process.platform === 'win32') return
  const handle = await open(folder)
  await handle.sync().finally(() => handle.close())
}
