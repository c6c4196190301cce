import { makeContent } from './contents'
import { noSuchFile } from './fileErrors'
import { fileAt, nameContent, noteSize } from './fileIndex'
import { changesForFile } from './files'
import { canonicalPath } from './paths'

/** A file that a worker of its own lengthens, so that it grows on while the page is blocked. */
export interface GrowingFile {
  /** Where the worker finds it among the contents. */
  content: string
  /** Tells the page how long the file is by now. */
  noteSize: (size: number) => void
  /** The worker has let go of it. Resolves when the disk has its name and size. */
  end: (size: number) => Promise<void>
}

/** Named before it grows: a kill costs none of what the disk has by then. */
export async function startGrowingFile(
  path: string,
  start: Uint8Array<ArrayBuffer>,
): Promise<GrowingFile> {
  const { content, size } = await makeContent(start)
  await nameContent(changesForFile(path, { content, size, grows: true }))
  return {
    content,
    noteSize: (longer) => noteSize(path, { content, size: longer, grows: true }),
    end: (whole) => endGrowing(path, content, whole),
  }
}

/** Resolves when the disk has the size, too. If it refuses that, the next start measures the file. */
export async function endGrowing(path: string, content: string, size: number) {
  // Deleted while it grew.
  if (fileAt(path)?.content !== content) return
  const whole = { content, size }
  await nameContent([[path, whole]]).catch(() => noteSize(path, whole))
}

/** Whether what can be read of the file is not all of it yet. */
export function isGrowing(path: string): boolean {
  return fileAt(canonicalPath(path))?.grows === true
}

/** The content of a file that stopped growing, for a worker that mends it in place. */
export function contentOf(path: string): string {
  const file = fileAt(path)
  if (!file) throw noSuchFile()
  return file.content
}
