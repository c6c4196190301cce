import { openForWriting } from './openForWriting.worker'

/**
 * Space on the disk that no file gets, but the browser's own databases. Chromium 156 clears all that
 * the app has stored, recordings too, once a database finds a full disk.
 */
const reserveSize = 8 * 1024 * 1024

/** In ms. Each look for space takes the last of it for a moment. */
const restAfterFullDisk = 30_000

let kept: Promise<void> | undefined
let restsUntil = 0

/** Rejects while the disk has no space for the reserve: then it has none for files either. */
export async function keepReserve() {
  kept ??= fillReserve()
  try {
    await kept
  } catch (error) {
    kept = undefined
    throw error
  }
}

async function fillReserve() {
  if (performance.now() < restsUntil) throw fullDisk()
  const file = await openReserve()
  try {
    if (file.getSize() < reserveSize) writeWhole(file, new Uint8Array(reserveSize), 0)
  } catch (error) {
    file.truncate(0)
    throw error
  } finally {
    file.close()
  }
}

/** The disk is full: the databases need the space now. */
export async function releaseReserve() {
  kept = undefined
  const file = await openReserve()
  file.truncate(0)
  file.close()
}

export function lookForSpaceAgain() {
  restsUntil = 0
}

/** Returns once the disk has it. */
export function writeWhole(
  file: FileSystemSyncAccessHandle,
  bytes: Uint8Array<ArrayBuffer>,
  at: number,
) {
  const written = file.write(bytes, { at })
  // Only a full disk takes a part. A used up quota throws, or answers too much in private windows.
  if (written < bytes.length) restsUntil = performance.now() + restAfterFullDisk
  if (written !== bytes.length) throw fullDisk()
  file.flush()
}

const openReserve = async () =>
  openForWriting(await navigator.storage.getDirectory(), 'reserve', { create: true })

const fullDisk = () => new DOMException('the disk is full', 'QuotaExceededError')
