import type { MovableFile } from './contentTask'
import { openForWriting } from './openForWriting.worker'

const megabyte = new Uint8Array(2 ** 20)

/**
 * Rejects when the disk has no room for so many megabytes. They are gone before the disk gets to them,
 * so this wears nothing and takes a moment.
 */
export async function tryRoom(megabytes: number) {
  const root = await navigator.storage.getDirectory()
  const file = await openForWriting(root, 'room', { create: true })
  try {
    for (let count = 0; count < megabytes; count++) writeWhole(file, megabyte, count * 2 ** 20)
  } finally {
    file.truncate(0)
    file.close()
    await haveBytesCounted(root)
  }
}

let isToBeCounted = false

/**
 * Chromium counts the bytes of an origin, and miscounts those that are written here: with gigabytes too
 * many, it refuses every write. A file that moves onto itself makes it doubt the count, and count anew
 * when the browser starts next.
 */
async function haveBytesCounted(root: FileSystemDirectoryHandle) {
  if (isToBeCounted) return
  try {
    const room = (await root.getFileHandle('room')) as MovableFile
    await room.move('room')
    isToBeCounted = true
  } catch {
    // Another page holds the file: the next look does it.
  }
}

/** What a file may not take from the databases. Rejects when it is no longer there. */
export function leaveRoom(file: FileSystemSyncAccessHandle, end: number) {
  writeWhole(file, megabyte, end)
  file.truncate(end)
}

export function writeWhole(
  file: FileSystemSyncAccessHandle,
  bytes: Uint8Array<ArrayBuffer>,
  at: number,
) {
  const written = file.write(bytes, { at })
  // A full disk takes a part. A used up quota throws, or answers too much in private windows.
  if (written !== bytes.length) throw new DOMException('the disk is full', 'QuotaExceededError')
}
