import { readFile } from './files/files'
import { isTapFresh } from './freshTap'

/**
 * Whether the phone shows such files itself. A browser would show web pages, too, but as the app: they
 * could read all that it keeps.
 */
export function canViewDocument(type: string): boolean {
  return type === 'pdf' && navigator.pdfViewerEnabled
}

/** Opens a local PDF beside the app. False when nothing opened. */
export async function viewDocument(path: string): Promise<boolean> {
  const file = new Blob([await readFile(path)], { type: 'application/pdf' })
  // Who would rather not open it now hasn't failed to.
  if (!(await isTapFresh())) return true
  // The address stays: its tab can be loaded anew.
  const tab = open(URL.createObjectURL(file))
  if (tab) tab.opener = null
  return tab !== null
}
