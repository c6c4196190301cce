import { Worker } from 'node:worker_threads'
import type { Document } from './block.ts'
import { writeMarkdown } from './markdown.ts'
import { writePlainText } from './plainText.ts'

export type DocumentFormat = 'word' | 'pdf' | 'txt' | 'md'

/** The service goes on answering others meanwhile, however long the document is. */
export async function writeDocument(format: DocumentFormat, document: Document): Promise<Buffer> {
  if (format === 'txt') return Buffer.from(writePlainText(document.blocks))
  if (format === 'md') return Buffer.from(writeMarkdown(document.blocks))
  const worker = new Worker(new URL('./inBackground.mjs', import.meta.url), {
    workerData: { format, document },
  })
  return new Promise((resolve, reject) => {
    worker.once('message', (file: Uint8Array) => resolve(Buffer.from(file)))
    worker.once('error', reject)
    worker.once('exit', () => reject(new Error('The document was not written')))
  })
}
