import { asFailure } from './failure'
import { logFor } from './log'

const { error } = logFor('platform/diskSpace')

export type RefusedWrite = 'disk full' | 'disk fault' | 'no disk'

/** Refusals that follow each other sooner than this are one trouble, told once. */
const quietTime = 60_000

let tellUser: ((refusal: RefusedWrite) => void) | undefined
let untold: RefusedWrite | undefined
let lastRefusal = -Infinity
let hasDisk = true

/** A write that did not reach the disk: the user must learn of it, or a recording is lost in silence. */
export function reportRefusedWrite(reason: unknown) {
  error('the disk refused a write:', asFailure(reason).errMsg)
  const isNewTrouble = performance.now() - lastRefusal > quietTime
  lastRefusal = performance.now()
  if (isNewTrouble) tell(kindOf(reason))
}

function kindOf(reason: unknown): RefusedWrite {
  if (!hasDisk) return 'no disk'
  return isFullDisk(reason) ? 'disk full' : 'disk fault'
}

/** Some browsers keep no files in private tabs. The user learns it before they record there. */
export async function lookForDisk() {
  try {
    await navigator.storage.getDirectory()
    hasDisk = true
  } catch (reason) {
    // A full disk may have room again by the time somebody records.
    hasDisk = isFullDisk(reason)
    reportRefusedWrite(reason)
  }
}

/**
 * For whatever makes a file that can't be made twice. Tells the user why when it can't begin, and looks
 * again for their next try.
 */
export function hasPlaceForFiles(): boolean {
  if (hasDisk) return true
  tell('no disk')
  void lookForDisk()
  return false
}

/** Whoever draws the phone's notices tells the user; what was refused before is told at once. */
export function tellRefusedWrites(tellBy: (refusal: RefusedWrite) => void) {
  tellUser = tellBy
  if (untold) tell(untold)
}

function tell(refusal: RefusedWrite) {
  untold = tellUser ? undefined : refusal
  tellUser?.(refusal)
}

export function isFullDisk(reason: unknown): boolean {
  if (!(reason instanceof DOMException)) return false
  // A database that met the end of the disk tells it only in these words.
  return reason.name === 'QuotaExceededError' || reason.message.includes('NO_SPACE')
}
