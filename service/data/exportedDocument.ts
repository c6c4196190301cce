import type { Block, Document } from '../documents/block.ts'
import { writeSubtitles } from '../documents/subtitles.ts'
import { writeDocument, type DocumentFormat } from '../documents/writeDocument.ts'
import type { World } from '../world.ts'
import type { ExportContent } from './exportContent.ts'
import { outputBlocks } from './exportedOutputs.ts'
import { transcriptBlocks, transcriptSubtitles } from './exportedTranscript.ts'
import { progressOf } from './progress.ts'
import { titleOf } from './recordAnswers.ts'
import type { AudioRecord } from './records.ts'
import { translatedLanguages } from './translations.ts'

export type ExportFormat = DocumentFormat | 'srt'

const formats: Record<ExportContent['kind'], ExportFormat[]> = {
  outputs: ['word', 'pdf', 'txt', 'md'],
  transcript: ['word', 'pdf', 'srt', 'txt'],
}

export function readFormat({ kind }: ExportContent, format: string) {
  return formats[kind].find((known) => known === format)
}

/** Undefined as long as there is nothing of what was asked for. */
export async function exportedDocument(
  world: World,
  record: AudioRecord,
  content: ExportContent,
): Promise<Document | undefined> {
  if (!isReady(world, record, content)) return undefined
  const blocks =
    content.kind === 'outputs'
      ? await outputBlocks(world, record, content.outputs)
      : await transcriptBlocks(world, record, content)
  const title: Block = { kind: 'title', text: documentName(record) }
  return blocks.length > 0 ? { language: record.language, blocks: [title, ...blocks] } : undefined
}

export async function exportedFile(
  world: World,
  record: AudioRecord,
  content: ExportContent,
  format: ExportFormat,
): Promise<Buffer | undefined> {
  if (format !== 'srt') {
    const document = await exportedDocument(world, record, content)
    return document && writeDocument(format, document)
  }
  if (content.kind !== 'transcript' || !isReady(world, record, content)) return undefined
  const subtitles = await transcriptSubtitles(world, record, content)
  return subtitles.length > 0 ? Buffer.from(writeSubtitles(subtitles)) : undefined
}

export function exportedFileName(record: AudioRecord, format: ExportFormat) {
  return `${documentName(record)}.${endingOf(format)}`
}

export function endingOf(format: ExportFormat) {
  return format === 'word' ? 'docx' : format
}

/** What was imported is still called as its sound file. */
export function documentName(record: AudioRecord) {
  return titleOf(record) || record.fileName.replace(/\.[a-z][a-z\d]{1,3}$/i, '')
}

/** Whether the service has written by now what somebody asks for. */
export function isReady(world: World, record: AudioRecord, content: ExportContent) {
  const { status, transcript } = progressOf(record)
  if (content.kind === 'outputs') return status === 'success'
  const { translation } = content
  const isTranslated = !translation || translatedLanguages(world, record).includes(translation)
  return transcript === 'success' && isTranslated
}
