import { fileSize, readFile } from '../files/files'
import { noAnswer, type NoAnswer } from './noAnswer'
import { jsonOrText, longestAnswer, type HttpAnswer } from './request'
import { progressOf, runTransfer, type TransferProgress } from './transfers'

export interface UploadForm {
  url: string
  /** Text parts before the file, in this order. */
  fields?: Record<string, string>
}

export interface Upload {
  /**
   * Asked when the connection is free, since signed forms expire. Without one, nothing is sent.
   */
  form: () => Promise<UploadForm | undefined>
  /** Path of the file, which is the form's last part. */
  path: string
  /** Name of that part; "file" when absent. */
  name?: string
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
  const { path, name = 'file', timeout = 300_000, signal } = wanted
  try {
    return await runTransfer({ timeout, signal, size: fileSize(path) }, async (ending, moved) => {
      const form = await wanted.form()
      if (!form) throw new Error('no form')
      moved()
      const parts = new FormData()
      for (const [field, text] of Object.entries(form.fields ?? {})) parts.append(field, text)
      parts.append(name, await readFile(path))
      return post(form.url, parts, wanted, ending, moved)
    })
  } catch (reason) {
    return noAnswer(reason)
  }
}

/** By the older of the browser's two interfaces: the newer one doesn't tell how far an upload is. */
function post(
  url: string,
  parts: FormData,
  { header = {}, onProgress }: Upload,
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
    exchange.send(parts)
  })
}
