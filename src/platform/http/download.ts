import { deleteFile, writeFile } from '../files/files'
import { noAnswer, type NoAnswer } from './noAnswer'
import { openAnswer } from './openAnswer'
import { progressOf, runTransfer, type TransferProgress } from './transfers'

export interface Download {
  url: string
  /** Where the file goes. It is there whole or not at all; once aborted, none remains. */
  path: string
  /** Such as `Range`. */
  header?: Record<string, string>
  /** In ms without a byte more; 600000 when absent. */
  timeout?: number
  onProgress?: (progress: TransferProgress) => void
  signal?: AbortSignal
}

export interface Downloaded {
  answered: true
  statusCode: number
  /** "" for a status that is not 2xx: what came with it is no file. */
  path: string
}

/** Resolves once, never rejects. Memory stays flat however long the file is. */
export async function download(wanted: Download): Promise<Downloaded | NoAnswer> {
  const { url, path, header, timeout = 600_000, onProgress, signal } = wanted
  try {
    return await runTransfer({ timeout, signal }, async (ending, moved) => {
      const answer = await openAnswer({ url, header, signal: ending })
      const { status: statusCode, ok, body } = answer
      if (!ok || !body) {
        await body?.cancel()
        return { answered: true, statusCode, path: '' }
      }
      const length = Number(answer.headers.get('Content-Length'))
      const report = meter(length, onProgress)
      await writeFile(path, body, (bytes) => {
        moved()
        report(bytes)
      })
      if (signal?.aborted) {
        // It came too late to stop the disk. Whoever gave up has tidied up by now.
        deleteFile(path)
        throw signal.reason
      }
      return { answered: true, statusCode, path }
    })
  } catch (reason) {
    return noAnswer(reason)
  }
}

const reportEvery = 100

/** Adds up the bytes, and reports no more often than anybody can see. */
export function meter(totalBytes: number, onProgress?: (progress: TransferProgress) => void) {
  let bytes = 0
  let reportedAt = 0
  return (added: number) => {
    bytes += added
    const isOver = bytes === totalBytes
    if (!isOver && performance.now() - reportedAt < reportEvery) return
    reportedAt = performance.now()
    onProgress?.(progressOf(bytes, totalBytes))
  }
}
