import type { WritePart } from '../files/contents'
import { readPieces } from '../files/readPieces'
import { meter } from './download'
import { noAnswer, type NoAnswer } from './noAnswer'
import { openAnswer } from './openAnswer'
import { runTransfer, type TransferProgress } from './transfers'

/** In ms. */
const probePatience = 30_000

/** The length of a file whose host sends parts of it; 0 where only the whole can be had. */
export async function lengthInParts(url: string, signal: AbortSignal): Promise<number> {
  try {
    const answer = await openAnswer({
      url,
      header: { Range: 'bytes=0-0' },
      signal: AbortSignal.any([signal, AbortSignal.timeout(probePatience)]),
    })
    await answer.body?.cancel()
    const [, length] = /\/(\d+)/.exec(answer.headers.get('Content-Range') ?? '') ?? []
    return answer.status === 206 && Number(length) > 1 ? Number(length) : 0
  } catch {
    return 0
  }
}

export interface PartDownload {
  url: string
  /** In bytes. */
  start: number
  size: number
  /** Gets the bytes as they come, for their place in the whole file. */
  write: WritePart
  /** In ms without a byte more; 600000 when absent. */
  timeout?: number
  onProgress?: (progress: TransferProgress) => void
  signal?: AbortSignal
}

export interface DownloadedPart {
  answered: true
  statusCode: number
  /** In bytes; 0 for any answer but a part. */
  size: number
}

/** Resolves once, never rejects. Memory stays flat however long the part is. */
export async function downloadPart(wanted: PartDownload): Promise<DownloadedPart | NoAnswer> {
  const { url, start, size, write, timeout = 600_000, onProgress, signal } = wanted
  const header = { Range: `bytes=${start}-${start + size - 1}` }
  try {
    return await runTransfer({ timeout, signal }, async (ending, moved) => {
      const { status: statusCode, body } = await openAnswer({ url, header, signal: ending })
      if (statusCode !== 206 || !body) {
        await body?.cancel()
        return { answered: true, statusCode, size: 0 }
      }
      const report = meter(size, onProgress)
      let received = 0
      let written = 0
      const take: Parameters<typeof readPieces>[1] = async (piece) => {
        const memory = await write(start + written, piece)
        written = received
        return memory
      }
      await readPieces(body, take, (bytes) => {
        received += bytes
        if (received > size) throw new Error('the part is longer than it was asked for')
        moved()
        report(bytes)
      })
      return { answered: true, statusCode, size: received }
    })
  } catch (reason) {
    return noAnswer(reason)
  }
}
