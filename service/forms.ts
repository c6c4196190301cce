import busboy from 'busboy'
import type { IncomingMessage } from 'node:http'
import type { Readable } from 'node:stream'
import { pipeline } from 'node:stream/promises'

/**
 * Reads a form that ends with its file, without holding the file in memory. Gives what `takeFile`
 * gives, or undefined when the form is broken or has no file. What `takeFile` doesn't read is
 * dropped here: senders look for an answer only once everything is sent.
 */
export async function readForm<Result>(
  incoming: IncomingMessage,
  takeFile: (fields: Record<string, string>, file: AsyncIterable<Buffer>) => Promise<Result>,
) {
  const fields: Record<string, string> = {}
  let taking: Promise<Result> | undefined
  try {
    const form = busboy({ headers: incoming.headers, limits: { files: 1, fields: 100 } })
    form.on('field', (name, value) => {
      fields[name] = value
    })
    form.on('file', (_name, file: Readable) => {
      // When the form is cut off here, the pipeline fails; unheard, this error would end the service.
      file.on('error', () => {})
      const parts = file.iterator({ destroyOnReturn: false })
      taking = takeFile(fields, parts).finally(() => file.resume())
      taking.catch(() => {})
    })
    await pipeline(incoming, form)
  } catch {
    await taking?.catch(() => {})
    return undefined
  }
  return taking
}
