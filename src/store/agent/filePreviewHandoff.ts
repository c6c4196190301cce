import { pageUrl } from '@/platform/pages/address'
import { openPage } from '@/platform/pages/pages'

/** A file for its own page, as somebody asks for it. */
export interface FilePreviewEntry {
  title: string
  /** Undefined for files that the page can't show. */
  format: FileFormat | undefined
  /** In small letters: "pdf". */
  fileType: string
  /** The address of a picture for files of its kind. */
  icon: string
  /** In bytes, when it is known. */
  size: number | undefined
  /** The user still looks at the conversation from which it comes. Computations follow it. */
  isCurrent: () => boolean
  /** Resolves with the path of the file on the phone. */
  getLocalFile: () => Promise<string>
  /** Its page didn't open. */
  onNavigationFailure: () => void
}

export type FileFormat = 'markdown' | 'html' | 'text'

const formats: Partial<Record<string, FileFormat>> = {
  md: 'markdown',
  markdown: 'markdown',
  html: 'html',
  htm: 'html',
  xhtml: 'html',
  json: 'text',
  txt: 'text',
}

export const formatOfFile = (fileType: string): FileFormat | undefined => formats[fileType]

/** Addresses of pages hold texts only: the page gets a key and takes the rest from here. */
const entries = new Map<string, FilePreviewEntry>()
let lastKey = 0

export async function openFilePreview(entry: FilePreviewEntry) {
  const key = String(++lastKey)
  entries.set(key, entry)
  if (await openPage(pageUrl('/pages/file-preview/index', { key }))) return
  entries.delete(key)
  entry.onNavigationFailure()
}

/** Once only. */
export function takeFilePreview(key: string): FilePreviewEntry | undefined {
  const entry = entries.get(key)
  entries.delete(key)
  return entry?.isCurrent() ? entry : undefined
}
