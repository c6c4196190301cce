import { readFile } from '../files/files'
import { noAnswer, type NoAnswer } from './noAnswer'
import { jsonOrText, longestAnswer, type HttpAnswer } from './request'
import { progressOf, runTransfer, type TransferProgress } from './transfers'

export interface Upload {
  url: string
  /** Path of the file, which is the form's last part. */
  path: string
  /** Name of that part; "file" when absent. */
  name?: string
  /** Text parts before it, in this order. */
  fields?: Record<string, string>
  header?: Record<string, string>
  /** In ms without a byte more; 300000 when absent. */
  timeout?: number
  /** Counts the bytes of the whole form. 100 percent come before the answer. */
  onProgress?: (progress: TransferProgress) => void
  signal?: AbortSignal
}

export type Uploaded = Omit<HttpAnswer, 'header'>

/** Posts a form with a file. Resolves once, never rejects. Memory stays flat however long the file is. */
export async function upload(wanted: Upload): Promise<Uploaded | NoAnswer> {
  const { path, name = 'file', fields = {}, timeout = 300_000, signal } = wanted
  try {
    return await runTransfer({ timeout, signal }, async (ending, moved) => {
      const form = new FormData()
      for (const [field, text] of Object.entries(fields)) form.append(field, text)
      form.append(name, await readFile(path))
      return post(wanted, form, ending, moved)
    })
  } catch (reason) {
    return noAnswer(reason)
  }
}

/** By the older of the browser's two interfaces: the newer one doesn't tell how far an upload is. */
function post(
  { url, header = {}, onProgress }: Upload,
  form: FormData,
  ending: AbortSignal,
  moved: () => void,
) {
  return new Promise<Uploaded>((resolve, reject) => {
    ending.throwIfAborted()
    const exchange = new XMLHttpRequest()
    exchange.open('POST', new URL(url))
    for (const [name, value] of Object.entries(header)) exchange.setRequestHeader(name, value)
    exchange.upload.addEventListener('progress', ({ loaded, total }) => {
      moved()
      onProgress?.(progressOf(loaded, total))
    })
    exchange.addEventListener('progress', ({ loaded }) => {
      if (loaded <= longestAnswer) return
      exchange.abort()
      reject(new Error('the answer is too long'))
    })
    exchange.addEventListener('error', () => reject(new Error('no connection')))
    exchange.addEventListener('load', () => {
      const { status: statusCode, responseText } = exchange
      resolve({ answered: true, statusCode, data: jsonOrText(responseText) })
    })
    ending.addEventListener('abort', () => {
      exchange.abort()
      reject(ending.reason)
    })
    exchange.send(form)
  })
}
