import { html, raw } from 'hono/html'
import { keepMadeFile } from '../../data/agentFiles.ts'
import { cardContent, findCard, newCard } from '../../data/cards.ts'
import type { ExportedOutput } from '../../data/exportContent.ts'
import {
  documentName,
  exportedDocument,
  exportedFile,
  type ExportFormat,
} from '../../data/exportedDocument.ts'
import type { AudioRecord } from '../../data/records.ts'
import { speakerNamer } from '../../data/speakers.ts'
import type { Asker } from '../../data/tokens.ts'
import { transcriptOf } from '../../data/transcripts.ts'
import { previewPicture } from '../../documents/previewPicture.ts'
import { documentHtml } from '../../website/documentHtml.ts'
import type { World } from '../../world.ts'
import { speakerChart, type Share } from './chart.ts'

/** By their endings, but for charts, which are web pages, too. */
export const madeKinds = [
  'chart',
  'md',
  'html',
  'txt',
  'json',
  'docx',
  'pdf',
  'svg',
  'srt',
] as const
export type MadeKind = (typeof madeKinds)[number]

export interface Order {
  kind: MadeKind
  /** Without its ending; that of the recording, when it is missing. */
  name?: string
  outputs?: ExportedOutput[]
}

const usualOutputs: ExportedOutput[] = [{ type: 'summary' }, { type: 'todo' }]

/** Makes a file of what is known of a recording; undefined when that is nothing. */
export async function makeFile(
  world: World,
  asker: Asker,
  record: AudioRecord,
  { kind, name = documentName(record), outputs = usualOutputs }: Order,
) {
  const contents = await contentsOf(world, record, kind, outputs)
  if (!contents?.length) return undefined
  const ending = kind === 'chart' ? 'html' : kind
  return keepMadeFile(world, asker, {
    name: `${name}.${ending}`,
    type: types[kind],
    artifactType: kind === 'chart' ? kind : kind === 'svg' ? 'image_file' : `${kind}_file`,
    contents: Buffer.from(contents),
  })
}

const types: Record<MadeKind, string> = {
  chart: 'text/html',
  md: 'text/markdown',
  html: 'text/html',
  txt: 'text/plain',
  json: 'application/json',
  docx: 'application/vnd.openxmlformats-officedocument.wordprocessingml.document',
  pdf: 'application/pdf',
  svg: 'image/svg+xml',
  srt: 'application/x-subrip',
}

const formats: Partial<Record<MadeKind, ExportFormat>> = {
  md: 'md',
  txt: 'txt',
  docx: 'word',
  pdf: 'pdf',
}

async function contentsOf(
  world: World,
  record: AudioRecord,
  kind: MadeKind,
  outputs: ExportedOutput[],
): Promise<string | Buffer | undefined> {
  if (kind === 'chart') return chartOf(world, record)
  if (kind === 'json') {
    const card = findCard(world, record, newCard(record, '35').id)
    const map = card && (await cardContent(world, record, card))
    return map && JSON.stringify(JSON.parse(map), null, 2)
  }
  if (kind === 'srt') {
    const content = {
      kind: 'transcript',
      translation: '',
      hasSpeakers: true,
      hasTimes: true,
    } as const
    return exportedFile(world, record, content, 'srt')
  }
  const content = { kind: 'outputs', outputs } as const
  const format = formats[kind]
  if (format) return exportedFile(world, record, content, format)
  const document = await exportedDocument(world, record, content)
  if (!document) return undefined
  if (kind === 'svg') return previewPicture(document.blocks)
  return String(
    await html`<!doctype html>
      <html lang="${document.language}">
        <meta charset="utf-8" />
        <meta name="viewport" content="width=device-width, initial-scale=1" />
        <title>${documentName(record)}</title>
        <style>
          ${raw(pageStyle)}
        </style>
        <body>
          ${documentHtml(document.blocks)}
        </body>
      </html>`,
  )
}

const pageStyle = `
  body { margin: 0; padding: 20px; color: #22282f; font: 16px/1.75 system-ui, sans-serif; }
  h1 { font-size: 22px; line-height: 1.4; }
  h2 { margin-top: 28px; color: #2f5bd7; font-size: 18px; }
  h3 { font-size: 16px; }
  p { margin: 8px 0; }
  p > span { white-space: pre-wrap; }
`

async function chartOf(world: World, record: AudioRecord) {
  const sentences = await transcriptOf(world, record)
  const nameOf = speakerNamer(world, record)
  const shares = new Map<string, Share>()
  for (const { speaker, begin, end } of sentences) {
    const name = nameOf(speaker)
    const share = shares.get(name) ?? { name, seconds: 0, sentences: 0 }
    share.seconds += (end - begin) / 1000
    share.sentences++
    shares.set(name, share)
  }
  const rounded = Array.from(shares.values(), (share) => {
    return { ...share, seconds: Math.round(share.seconds) }
  })
  if (rounded.length === 0) return undefined
  const some = rounded.toSorted((one, other) => other.seconds - one.seconds)
  return speakerChart(documentName(record), some, record.language)
}
