/** Imports files that other apps shared into this one; true when there were any. */
export function checkSharedFiles(): boolean {
  return false
}
