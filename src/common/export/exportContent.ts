import type { DetailCard } from '../detail/recordDetail'
import type { ExportCopy } from '../i18n/exportSheetTexts'

const formats = {
  summary: ['word', 'pdf', 'txt', 'md'],
  transcript: ['word', 'pdf', 'srt', 'txt'],
} as const

/**
 * Both types are derived from `formats`, so a format added there also needs a name in
 * `formatNames` to compile.
 */
export type ExportTab = keyof typeof formats
export type ExportFormat = (typeof formats)[ExportTab][number]

export const formatNames: Record<ExportFormat, string> = {
  word: 'Word',
  pdf: 'PDF',
  txt: 'TXT',
  md: 'Markdown',
  srt: 'SRT',
}

export const exportFormats = (tab: ExportTab): readonly ExportFormat[] => formats[tab]

/** What somebody wants to take out of a record. */
export interface ExportSelection {
  tab: ExportTab
  /** Of the summary, in the order in which they were chosen. */
  selectedKeys: string[]
  includeSpeaker: boolean
  includeTimestamp: boolean
  includeTranslation: boolean
  translationLanguage: string
}

export const freshSelection = (): ExportSelection => ({
  tab: 'summary',
  selectedKeys: ['summary'],
  includeSpeaker: true,
  includeTimestamp: true,
  includeTranslation: false,
  translationLanguage: '',
})

export interface ExportOption {
  key: string
  label: string
}

/** What there is besides the transcript. Of meeting templates, the one that it was opened from. */
export function exportOptions(
  cards: readonly DetailCard[],
  templateId: string,
  copy: ExportCopy,
): ExportOption[] {
  // Needs an id and a finished status; 'Done ' passes, as case and outer spaces are ignored.
  const isWritten = cards.some(
    ({ kind, id, status }) =>
      kind === 'speaker_summary' &&
      id.trim() &&
      ['done', 'success'].includes(status.trim().toLowerCase()),
  )
  const hasOverview = cards.some(
    ({ kind, content }) => ['ai_notes', 'overview'].includes(kind) && content.trim(),
  )
  const ownCards = cards.filter(({ kind, id }) => kind === 'user' && id.trim())
  // Without the test for an empty id, a card that has none would match an empty `templateId`.
  const template = cards.filter(({ kind, id }) => kind === '36' && id && id === templateId)
  // Keyed by id, so no card is offered twice: an id in both lists keeps its first place but takes
  // the template's label.
  const named = new Map([
    ...ownCards.map(({ id, title }) => [id, title || copy.summaryItem] as const),
    ...template.map(({ id, title }) => [id, title || copy.template] as const),
  ])
  return [
    { key: 'summary', label: copy.summaryItem },
    { key: 'todo', label: copy.todo },
    { key: 'chapter', label: copy.chapter },
    ...(isWritten ? [{ key: 'speaker', label: copy.speaker }] : []),
    ...(hasOverview ? [{ key: 'overview', label: copy.overview }] : []),
    ...Array.from(named, ([id, label]) => ({ key: `card:${id}`, label })),
  ]
}

/** The option that shows what a card shows. */
export function optionOfCard(kind: string, id: string): string {
  if (kind === 'user' || kind === '36') return `card:${id}`
  if (kind === 'speaker_summary') return 'speaker'
  return kind === 'ai_notes' || kind === 'overview' ? 'overview' : 'summary'
}

/** In the order in which they stand in a document; cards follow. */
const fixedItems = new Map<string, object>([
  ['summary', { type: 'summary' }],
  ['todo', { type: 'todo' }],
  ['chapter', { type: 'chapter' }],
  ['speaker', { type: 'summary', summary_kind: 'speaker_summary' }],
  ['overview', { type: 'overview' }],
])

function exportContentItem(key: string): object | undefined {
  // Asks for at least one character that is no space: 'card:7' gives 7, while 'card: ' gives no id
  // and, not being a fixed key, ends as undefined.
  const [, id] = /^card:(.*\S.*)$/s.exec(key) ?? []
  return id ? { type: 'card', main_task_id: id } : fixedItems.get(key)
}

/** Words for some items alone, which is all that is understood of them. */
const bareWords = { file: ['todo'], thirdparty: ['summary', 'todo', 'chapter', 'overview'] }

/** The selection as the service reads it; "" when something is missing. */
export function buildExportContent(
  selection: ExportSelection,
  purpose: keyof typeof bareWords,
): string {
  if (selection.tab === 'transcript') return transcriptContent(selection)
  const keys = [...new Set(selection.selectedKeys)]
  // Fixed items take the order of `fixedItems`, the rest the order of choice: card:9, overview,
  // summary becomes summary, overview, card:9.
  const ordered = [
    ...[...fixedItems.keys()].filter((key) => keys.includes(key)),
    ...keys.filter((key) => !fixedItems.has(key)),
  ]
  const items = ordered.map(exportContentItem)
  const [first = ''] = ordered
  // One unknown key voids the whole selection, so nothing is left out unnoticed.
  if (!first || items.includes(undefined)) return ''
  if (items.length > 1) return JSON.stringify({ type: 'aggregate', items })
  // A lone summary goes to an app as the bare word but into a file as {"type":"summary"}; the
  // speaker summary is JSON for both.
  return bareWords[purpose].includes(first) ? first : JSON.stringify(items[0])
}

function transcriptContent(selection: ExportSelection): string {
  const { includeSpeaker, includeTimestamp, includeTranslation } = selection
  const language = selection.translationLanguage.trim()
  if (includeTranslation && !language) return ''
  return JSON.stringify({
    type: 'transliterate',
    transcript_outputs: [
      { kind: 'original' },
      ...(includeTranslation ? [{ kind: 'translation', language }] : []),
    ],
    include_speaker: includeSpeaker,
    include_timestamp: includeTimestamp,
  })
}
