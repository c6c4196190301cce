import { PhoneError } from '../failure'
import { readFile } from '../files/files'
import { nameOf } from '../files/paths'
import { saveFile } from '../saveFile'

/** The code of a phone for a package that it can't read: another try needs another file. */
export const unusablePackage = 1300002

/** Packages are zip files. Their list of contents comes last, so that half a file has none. */
const archiveStart = 'PK'
const archiveEnd = 'PK\x05\x06'
/** With the longest comment that can follow, in bytes. */
const archiveEndSize = 65_557

/** Phones open the saved file with their installer by it. */
const packageType = 'application/vnd.android.package-archive'

/**
 * What became of an app package. A phone shows its installer; a browser can't install, so it saves
 * the file for the user.
 */
export type Handover = 'installer' | 'downloads'

/**
 * Rejects with a `PhoneError`. Phones speak of a "SecurityException" or a "Permission Denial" when
 * the user doesn't let the app install others.
 */
export async function installApk(path: string): Promise<Handover> {
  const file = await readFile(path).catch(() => new Blob())
  if (!(await isArchive(file))) {
    throw new PhoneError('installApk:fail not a package', unusablePackage)
  }
  saveFile(new Blob([file], { type: packageType }), nameOf(path))
  return 'downloads'
}

async function isArchive(file: Blob): Promise<boolean> {
  const start = await file.slice(0, archiveStart.length).text()
  const end = await file.slice(-archiveEndSize).text()
  return start === archiveStart && end.includes(archiveEnd)
}

/** Whether the phone exchanges the app's scripts and pages in place. Browsers load the newest ones. */
export function packageInstallerAvailable(): boolean {
  return false
}

/** The package takes effect at the next start. The phone refuses one that is not newer. */
export async function installPackage(_path: string): Promise<void> {
  throw new PhoneError('installPackage:fail not available in a browser')
}
