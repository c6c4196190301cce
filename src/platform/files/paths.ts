/** Root of what the app keeps: recordings, transcripts, exports. */
export const userDataDir = '/user'
/** Root of what can be fetched or made again. */
export const cacheDir = '/cache'

/** Files whose names were lost with the index. */
export const foundDir = `${userDataDir}/found`

export function isRoot(path: string): boolean {
  return path === userDataDir || path === cacheDir
}

/**
 * The one form in which the index knows a path, or "" for what lies outside the two roots. Relative
 * paths start in the user data. Names come from outside, so ".." leads nowhere.
 */
export function canonicalPath(path: string): string {
  const plain = path.replace(/^file:\/\//, '')
  if (!plain || /^[a-z][\w+.-]*:\/\//i.test(plain)) return ''
  const steps = (plain.startsWith('/') ? plain : `${userDataDir}/${plain}`)
    .split('/')
    .filter((step) => step && step !== '.')
  return isRoot(`/${steps[0]}`) && !steps.includes('..') ? `/${steps.join('/')}` : ''
}

/** Plug-ins also meet the addresses that phones have for the two roots. "" for another app's. */
export function pathOfAddress(address: string): string {
  return canonicalPath(
    address.replace(/^unifile:\/\//, `${userDataDir}/`).replace(/^unicache:\/\//, `${cacheDir}/`),
  )
}

export function folderOf(path: string): string {
  return path.slice(0, path.lastIndexOf('/'))
}

export function nameOf(path: string): string {
  return path.slice(path.lastIndexOf('/') + 1)
}
