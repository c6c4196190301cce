import { open, rename, rm, writeFile } from 'node:fs/promises'
import { dirname } from 'node:path'

/** Puts a text in the place of a file. Whenever the machine stops, the file is the old or the new one. */
export async function replaceFile(path: string, text: string) {
  const next = `${path}.new`
  try {
    await writeFile(next, text, { mode: 0o600, flush: true })
    await rename(next, path)
  } catch (error) {
    await rm(next, { force: true })
    throw error
  }
  await syncFolder(dirname(path))
}

/** A new or renamed file is only sure to be found again once its folder is on disk as well. */
export async function syncFolder(folder: string) {
  if (process.platform === 'win32') return
  const handle = await open(folder)
  await handle.sync().finally(() => handle.close())
}
