import { sleep } from '@/platform/sleep'
import { newObjectKey, postFile, type Posted } from './uploadForm'
import type { UploadFileInfo, UploadOptions, UploadResult } from './uploadTypes'

export type { UploadFileInfo, UploadOptions, UploadResult } from './uploadTypes'

interface RunningUpload {
  ending: AbortController
  result: Promise<UploadResult>
}

/** Brings local files into the object storage. Every failure is a result. */
export class UploadTosManager {
  private readonly runningUploads = new Map<string, RunningUpload>()

  /** Answers in the order of the files. */
  async uploadFiles(
    files: readonly UploadFileInfo[],
    options: UploadOptions = {},
  ): Promise<UploadResult[]> {
    const results: UploadResult[] = []
    const waiting = [...files].entries()
    const uploadNext = async () => {
      for (const [place, file] of waiting) results[place] = await this.uploadOneFile(file, options)
    }
    const atOnce = Math.min(Math.max(1, options.maxConcurrent ?? 1), files.length)
    await Promise.all(Array.from({ length: atOnce }, uploadNext))
    return results
  }

  /** Whoever asks for an upload that is running gets its result. */
  async uploadOneFile(file: UploadFileInfo, options: UploadOptions = {}): Promise<UploadResult> {
    const running = this.runningUploads.get(file.id) ?? this.start(file, options)
    const result = await running.result
    options.onComplete?.(result)
    return result
  }

  cancelUpload(id: string) {
    this.runningUploads.get(id)?.ending.abort()
    this.runningUploads.delete(id)
  }

  cancelAllUploads() {
    for (const id of this.runningUploads.keys()) this.cancelUpload(id)
  }

  private start(file: UploadFileInfo, options: UploadOptions): RunningUpload {
    const ending = new AbortController()
    const result = uploadWithRetry(file, options, ending.signal).finally(() => {
      // After a cancellation, the next upload may have taken the id.
      if (this.runningUploads.get(file.id) === running) this.runningUploads.delete(file.id)
    })
    const running = { ending, result }
    this.runningUploads.set(file.id, running)
    return running
  }
}

async function uploadWithRetry(
  fileInfo: UploadFileInfo,
  options: UploadOptions,
  signal: AbortSignal,
): Promise<UploadResult> {
  const { maxRetries = 2 } = options
  const about = { fileInfo, taskId: fileInfo.id }
  for (let attempt = 1; ; attempt++) {
    // A new key each time: what a broken attempt left behind is never taken for the file.
    const key = newObjectKey(fileInfo)
    const posted: Posted = key
      ? await postFile(fileInfo, key, options, signal)
      : { error: '无法获取文件扩展名' }
    if (signal.aborted) return { ...about, status: 'CANCELLED', error: '任务已取消' }
    if (key && posted.error === undefined) {
      return { ...about, status: 'SUCCESS', key, url: posted.url, progress: 100 }
    }
    if (attempt > maxRetries) {
      const failure = posted.error === undefined ? { error: '未知错误' } : posted
      return { ...about, status: 'ERROR', ...failure }
    }
    await sleep(800 * attempt)
  }
}

/** Uploads of everything but the assistant's attachments. */
export const sharedUploadManager = new UploadTosManager()

export function uploadFiles(files: readonly UploadFileInfo[], options?: UploadOptions) {
  return sharedUploadManager.uploadFiles(files, options)
}

export function cancelUpload(id: string) {
  sharedUploadManager.cancelUpload(id)
}
