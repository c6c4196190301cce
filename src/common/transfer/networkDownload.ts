import { asFailure } from '@/platform/failure'
import { deleteFile, fileSize, userDataDir } from '@/platform/files/files'
import { download } from '@/platform/http/download'
import { lengthInParts } from '@/platform/http/partDownload'
import { logFor } from '@/platform/log'
import { fileExtension } from '../paths'
import { downloadInRanges } from './rangedDownload'

const { log } = logFor('common/networkDownload', '[networkDownload]')

/** Where the media of linked records comes to lie. */
export const mediaFolder = `${userDataDir}/_files/media`

/** In ms without a byte more. */
const networkDownloadTimeoutMs = 600_000
/** In bytes; below it, several connections cost more time than they save. */
const worthParts = 2 ** 20

/** Where the media of linked records lies. A restart forgets it: such addresses live for minutes. */
const networkMediaUrls = new Map<number, string>()

export function rememberNetworkMediaUrl(recordId: number, url: string) {
  networkMediaUrls.set(recordId, url)
}

/** "" when nobody knows it any more. */
export function networkMediaUrl(recordId: number): string {
  return networkMediaUrls.get(recordId) ?? ''
}

export function forgetNetworkMediaUrl(recordId: number) {
  networkMediaUrls.delete(recordId)
}

/** The downloads that run, by the id of their record. */
const networkDownloadJobs = new Map<number, AbortController>()

/** Ends the download of a record that is gone. */
export function cancelNetworkDownload(recordId: number) {
  forgetNetworkMediaUrl(recordId)
  networkDownloadJobs.get(recordId)?.abort()
}

/**
 * Downloads the media of a record and gives the path of its file. `onProgress` gets percents, and 100
 * only once the file is whole. Rejects when there is none, and leaves nothing of it then.
 */
export async function downloadNetworkMedia(
  recordId: number,
  url: string,
  onProgress: (percent: number) => void,
): Promise<string> {
  const path = `${mediaFolder}/network_${recordId}_${Date.now()}.${mediaExtension(url)}`
  const job = new AbortController()
  networkDownloadJobs.set(recordId, job)
  const wanted: MediaDownload = { url, path, onProgress, signal: job.signal }
  try {
    if (!(await downloadByRanges(wanted))) await downloadAtOnce(wanted)
  } catch (reason) {
    throw job.signal.aborted ? cancelled() : reason
  } finally {
    networkDownloadJobs.delete(recordId)
  }
  if (job.signal.aborted) {
    deleteFile(path)
    throw cancelled()
  }
  onProgress(100)
  return path
}

const cancelled = () => new Error('network download cancelled')

interface MediaDownload {
  url: string
  path: string
  onProgress: (percent: number) => void
  signal: AbortSignal
}

/** False when the host doesn't play along: the file may still come over one connection. */
async function downloadByRanges(wanted: MediaDownload): Promise<boolean> {
  const totalSize = await lengthInParts(wanted.url, wanted.signal)
  wanted.signal.throwIfAborted()
  if (totalSize < worthParts) return false
  try {
    await downloadInRanges({ ...wanted, totalSize, timeout: networkDownloadTimeoutMs })
    return true
  } catch (reason) {
    wanted.signal.throwIfAborted()
    log('once more over one connection:', asFailure(reason).errMsg)
    return false
  }
}

async function downloadAtOnce({ url, path, onProgress, signal }: MediaDownload) {
  const answer = await download({
    url,
    path,
    timeout: networkDownloadTimeoutMs,
    onProgress: ({ percent }) => onProgress(Math.min(99, percent)),
    signal,
  })
  if (!answer.answered) throw new Error(answer.errMsg)
  const { statusCode } = answer
  if ((statusCode === 200 || statusCode === 206) && fileSize(path) > 0) return
  deleteFile(path)
  throw new Error(`download status ${statusCode}`)
}

/** From outside, and part of a path: only letters and digits come in. */
function mediaExtension(url: string): string {
  const extension = fileExtension(new URL(url).pathname).toLowerCase()
  return /^[a-z\d]+$/.test(extension) ? extension : 'mp4'
}
