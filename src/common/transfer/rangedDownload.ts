import { writeFileInParts } from '@/platform/files/files'
import { downloadPart } from '@/platform/http/partDownload'

/** One byte range of a file. */
export interface RangePart {
  start: number
  /** In bytes. */
  size: number
}

const connections = 4
const usualPartSize = 2 * 2 ** 20
const mostParts = 16

/** Parts of about 2 MiB, at least one a connection: a large file has larger ones. */
export function partsOf(totalSize: number): RangePart[] {
  const wanted = Math.ceil(totalSize / usualPartSize)
  const partSize = Math.ceil(totalSize / Math.min(mostParts, Math.max(connections, wanted)))
  const parts: RangePart[] = []
  for (let start = 0; start < totalSize; start += partSize) {
    parts.push({ start, size: Math.min(partSize, totalSize - start) })
  }
  return parts
}

export interface RangedDownload {
  url: string
  path: string
  totalSize: number
  /** In ms without a byte more. */
  timeout: number
  /** In percent. */
  onProgress: (percent: number) => void
  signal: AbortSignal
}

/**
 * Downloads a file over several connections, each of which writes its parts in place. Rejects when one
 * of them fails, and leaves nothing then.
 */
export async function downloadInRanges(wanted: RangedDownload): Promise<void> {
  const { path, totalSize } = wanted
  await writeFileInParts(path, totalSize, async (write) => {
    const failed = new AbortController()
    const signal = AbortSignal.any([wanted.signal, failed.signal])
    const parts = partsOf(totalSize)
    const received = parts.map(() => 0)

    const downloadOne = async (part: RangePart, index: number) => {
      const { url, timeout } = wanted
      const onProgress = ({ bytes }: { bytes: number }) => {
        received[index] = bytes
        const sum = received.reduce((total, of) => total + of, 0)
        wanted.onProgress(Math.min(99, Math.max(1, Math.floor((sum * 100) / totalSize))))
      }
      const answer = await downloadPart({ url, ...part, write, timeout, onProgress, signal })
      if (!answer.answered) throw new Error(answer.errMsg)
      const { statusCode, size } = answer
      if (statusCode === 200) throw new Error(`range ignored on part ${index}`)
      if (statusCode !== 206) throw new Error(`range part ${index} status ${statusCode}`)
      if (size !== part.size) {
        throw new Error(`range part ${index} size ${size} expected ${part.size}`)
      }
    }

    const waiting = parts.entries()
    const lines = Array.from({ length: connections }, async () => {
      for (const [index, part] of waiting) await downloadOne(part, index)
    })
    // The others stop writing before the file is given up.
    for (const line of lines) line.catch((reason) => failed.abort(reason))
    await Promise.allSettled(lines)
    failed.signal.throwIfAborted()
  })
}
