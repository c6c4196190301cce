import { readFile } from './files/files'
import { openTab } from './opener'

/**
 * Whether the phone shows such files itself. A browser would show web pages, too, but as the app: they
 * could read all that it keeps.
 */
export function canViewDocument(type: string): boolean {
  return type === 'pdf' && navigator.pdfViewerEnabled
}

/** Opens a local PDF beside the app. False when the browser refuses. */
export async function viewDocument(path: string): Promise<boolean> {
  const file = new Blob([await readFile(path)], { type: 'application/pdf' })
  // The address stays: its tab can be loaded anew.
  return openTab(URL.createObjectURL(file))
}
