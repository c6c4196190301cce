import { isFullDisk, reportRefusedWrite } from '../diskSpace'
import { asFailure, PhoneError } from '../failure'

// Files fail with the system's own error numbers, counted from 1300000.

export const noSuchFile = () => new PhoneError('no such file', 1300002)

/** The path lies outside the app's files. */
export const notAllowed = () => new PhoneError('no file may have this path', 1300013)

/** The file was moved, replaced or deleted by then. */
export const staleFile = () => new PhoneError('the file changed while it was written to', 1300116)

/** What the disk refused, the user learns as well. */
export function refusedWrite(reason: unknown): PhoneError {
  const { errMsg } = asFailure(reason)
  // A chosen file vanished while it was copied: the disk has no part in that.
  const isUnreadable = reason instanceof DOMException && reason.name === 'NotReadableError'
  if (!isUnreadable) reportRefusedWrite(reason)
  return new PhoneError(errMsg, isFullDisk(reason) ? 1300028 : 1300005)
}
