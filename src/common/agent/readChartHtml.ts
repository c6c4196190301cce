import { fileSize, readFile } from '@/platform/files/files'

/** In bytes: 2 MiB. */
export const previewByteLimit = 2_097_152

/** The text of a local file; undefined when it is too large to be shown. */
export async function readChartHtml(path: string): Promise<string | undefined> {
  if (fileSize(path) > previewByteLimit) return undefined
  const bytes = await (await readFile(path)).arrayBuffer()
  try {
    return new TextDecoder('utf-8', { fatal: true }).decode(bytes)
  } catch {
    throw new Error('Expected UTF-8 text')
  }
}
