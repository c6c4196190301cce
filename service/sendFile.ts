/*
 * Answers requests for a file, whole or in part, without holding it in memory. sendFile checks the
 * version, opens the file and works out the range over lead and file as one run of bytes;
 * readRangeOf then streams just that part. The handle is closed at once when no body is sent, else
 * by the stream when it ends or is destroyed.
 */
import type { HttpBindings } from '@hono/node-server'
import { getMimeType, mimes } from 'hono/utils/mime'
import { open, type FileHandle } from 'node:fs/promises'
import { Readable } from 'node:stream'

const types = {
  ...mimes,
  docx: 'application/vnd.openxmlformats-officedocument.wordprocessingml.document',
  flac: 'audio/flac',
  m4a: 'audio/mp4',
  md: 'text/markdown; charset=utf-8',
  mov: 'video/quicktime',
  ogg: 'audio/ogg',
  srt: 'application/x-subrip; charset=utf-8',
  wav: 'audio/wav',
}

/** By the ending of its name. */
export function typeOf(name: string) {
  return getMimeType(name, types) ?? 'application/octet-stream'
}

interface FileToSend {
  path: string
  /** Its ending tells the type. */
  name: string
  /** Differs for other contents. */
  version: string
  cacheControl: string
  /** Comes before the contents. */
  lead?: Uint8Array
}

/** Answers with a file or the range of it that was asked for, read while it is sent. */
export async function sendFile(
  { incoming, outgoing }: HttpBindings,
  file: FileToSend,
): Promise<Response> {
  const { method, headers: asked } = incoming
  const etag = `"${file.version}"`
  const headers = { ETag: etag, 'Cache-Control': file.cacheControl, 'Accept-Ranges': 'bytes' }
  // Comes before open, so there is no handle to close. A list of tags matches as well.
  if (asked['if-none-match']?.includes(etag)) {
    return new Response(null, { status: 304, headers })
  }

  const handle = await open(file.path)
  const lead = file.lead ?? new Uint8Array()
  const size = lead.length + (await handle.stat()).size
  // Without If-Range the range counts. With the tag of another version the whole file is sent, as
  // a part would not fit what the reader has.
  const isSameFile = (asked['if-range'] ?? etag) === etag
  const range = isSameFile ? readRange(asked.range ?? '', size) : undefined
  const { start, end } = range ?? { start: 0, end: size - 1 }
  const length = end - start + 1
  // When the connection is gone already, its close event will not come again to destroy the body.
  const hasBody = length > 0 && method !== 'HEAD' && !outgoing.destroyed
  if (!hasBody) await handle.close()
  // Of 100 bytes, "bytes=200-" gives start 200 and end 99, so a length of -100.
  if (range && length <= 0) {
    return new Response(null, { status: 416, headers: { 'Content-Range': `bytes */${size}` } })
  }

  const body = hasBody && readRangeOf(handle, lead, start, end)
  if (body) outgoing.once('close', () => body.destroy())
  return new Response(body ? Readable.toWeb(body) : null, {
    status: range ? 206 : 200,
    headers: {
      ...headers,
      'Content-Type': typeOf(file.name),
      'Content-Length': String(length),
      ...(range && { 'Content-Range': `bytes ${start}-${end}/${size}` }),
    },
  })
}

/** Closes the file in the end, also when nobody reads on. */
function readRangeOf(handle: FileHandle, lead: Uint8Array, start: number, end: number) {
  const first = lead.subarray(start, end + 1)
  const isInLead = end < lead.length
  // With a lead of 100 bytes, 50 to 299 takes 50 bytes from the lead and 0 to 199 from the file.
  // When the lead is enough, this stream is not read, but destroying it still closes the handle.
  const contents = handle.createReadStream({
    start: isInLead ? 0 : Math.max(0, start - lead.length),
    end: isInLead ? 0 : end - lead.length,
    highWaterMark: 256 * 1024,
  })
  if (!first.length) return contents
  async function* parts() {
    yield first
    if (!isInLead) yield* contents
  }
  // parts may stop before it reaches contents, so these are destroyed separately.
  return Readable.from(parts(), { objectMode: false }).once('close', () => contents.destroy())
}

/** Reads "bytes=0-99", "bytes=100-" and "bytes=-50", the last 50. Other forms ask for everything. */
function readRange(header: string, size: number) {
  const [, first, last] = /^bytes=(\d*)-(\d*)$/.exec(header) ?? []
  if (first) {
    const end = last ? Number(last) : Infinity
    return Number(first) > end ? undefined : { start: Number(first), end: Math.min(end, size - 1) }
  }
  return last ? { start: Math.max(0, size - Number(last)), end: size - 1 } : undefined
}
