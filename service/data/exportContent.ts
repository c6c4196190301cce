import { objectList, readJsonObject, texts, type JsonObject } from '../json.ts'

/** What somebody takes out of the app: some of what was written about a recording, or what was said. */
export type ExportContent =
  | { kind: 'outputs'; outputs: ExportedOutput[] }
  | {
      kind: 'transcript'
      /** The code of the language in which it is repeated, or "". */
      translation: string
      hasSpeakers: boolean
      hasTimes: boolean
    }

export type ExportedOutput =
  { type: 'summary' | 'todo' | 'chapter' | 'overview' | 'speaker' } | { type: 'card'; card: string }

const plainTypes = ['summary', 'todo', 'chapter', 'overview'] as const

/** The app names a single output, or writes down as JSON what it wants. */
export function readExportContent(text: string): ExportContent | undefined {
  const json = readJsonObject(text) ?? { type: text }
  if (json.type === 'transliterate') return readTranscript(json)
  const isOne = json.type !== 'aggregate'
  const items = isOne ? [json] : objectList(json, 'items')
  const outputs = items.flatMap((item) => readOutput(item) ?? [])
  const isSound = outputs.length > 0 && outputs.length === items.length
  // Each once, however often it is named.
  const different = new Map(outputs.map((output) => [JSON.stringify(output), output]))
  return isSound ? { kind: 'outputs', outputs: [...different.values()] } : undefined
}

function readOutput(item: JsonObject): ExportedOutput | undefined {
  const { summary_kind, main_task_id: card } = texts(item, 'summary_kind', 'main_task_id')
  if (item.type === 'card') return card ? { type: 'card', card } : undefined
  if (item.type === 'summary' && summary_kind === 'speaker_summary') return { type: 'speaker' }
  const type = plainTypes.find((known) => known === item.type)
  return type && { type }
}

function readTranscript(json: JsonObject): ExportContent | undefined {
  const [original, translation, ...more] = objectList(json, 'transcript_outputs')
  if (original?.kind !== 'original' || more.length > 0) return undefined
  const { language } = texts(translation ?? {}, 'language')
  if (translation && (translation.kind !== 'translation' || !language)) return undefined
  return {
    kind: 'transcript',
    translation: language,
    hasSpeakers: json.include_speaker === true,
    hasTimes: json.include_timestamp === true,
  }
}
