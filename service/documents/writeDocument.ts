/*
 * Turns a document into the bytes of a file. Plain text and Markdown are written right here, while
 * Word and PDF are handed to `inBackground`.
 */
import type { Document } from './block.ts'
import { inBackground } from './inBackground.ts'
import { writeMarkdown } from './markdown.ts'
import { writePlainText } from './plainText.ts'

export type DocumentFormat = 'word' | 'pdf' | 'txt' | 'md'

export async function writeDocument(format: DocumentFormat, document: Document): Promise<Buffer> {
  if (format === 'txt') return Buffer.from(writePlainText(document.blocks))
  if (format === 'md') return Buffer.from(writeMarkdown(document.blocks))
  return Buffer.from(await inBackground(format, document))
}
