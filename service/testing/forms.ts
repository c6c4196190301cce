/*
 * Sends a multipart form piece by piece through a plain Node request, so the file needn't be in
 * memory as a whole.
 */
import { request } from 'node:http'
import type { Readable } from 'node:stream'
import { pipeline } from 'node:stream/promises'

/** Posts a form whose file is made while it is sent. Gives the status of the answer. */
export async function postForm(address: string, fields: Record<string, string>, file: Readable) {
  const boundary = 'voxiny-test'
  const post = request(address, {
    method: 'POST',
    headers: { 'Content-Type': `multipart/form-data; boundary=${boundary}` },
  })
  const answered = new Promise<number | undefined>((resolve, reject) => {
    post.on('response', (answer) => {
      // Nobody reads the body; unless it is drained, the connection stays occupied.
      answer.resume()
      resolve(answer.statusCode)
    })
    post.on('error', reject)
  })
  // The request can fail while `pipeline` still runs and nobody awaits `answered`. Without this
  // handler that would be an unhandled rejection; the caller still gets the error.
  answered.catch(() => {})

  async function* form() {
    for (const [name, value] of Object.entries(fields)) {
      yield `--${boundary}\r\nContent-Disposition: form-data; name="${name}"\r\n\r\n${value}\r\n`
    }
    yield `--${boundary}\r\nContent-Disposition: form-data; name="file"; filename="a.m4a"\r\n\r\n`
    yield* file
    yield `\r\n--${boundary}--\r\n`
  }
  await pipeline(form, post)
  return answered
}
