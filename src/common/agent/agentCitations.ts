import { coerceObject, coerceString, isWholeNumber, type JsonObject } from '../json'
import { formatMsClock } from '../time'
import type { AgentCitation } from './agentRecords'
import { nonNegativeNumber, toAudioPublicId, uniqueBy, withoutGaps } from './agentValues'
import { parseWebSourceUrl } from './citationAnchors'

/** The numbered sources of an answer. What can't be opened is left out. */
export function parseAgentCitations(value: unknown, taskId: string): AgentCitation[] {
  if (!Array.isArray(value)) return []
  const citations: AgentCitation[] = []
  const entries = value.map(coerceObject).filter(({ id }) => /^c\d+$/.test(coerceString(id)))
  for (const entry of uniqueBy(entries, ({ id }) => coerceString(id), 'first')) {
    const citation = parseCitation(entry, taskId, citations)
    if (citation) citations.push(citation)
  }
  return citations
}

function parseCitation(
  entry: JsonObject,
  taskId: string,
  earlier: readonly AgentCitation[],
): AgentCitation | null {
  const isWeb = entry.source_type === 'web'
  const module = moduleOf(entry)
  const web = isWeb
    ? parseWebSourceUrl(coerceString(entry.url))
    : { url: '', hostname: '', favicon: '' }
  const sentenceId = wholeNumber(Array.isArray(entry.sentence_ids) && entry.sentence_ids[0])
  const isTranscript = module === 'transcript' && !isWeb
  if (!web || module === 'summary' || (isTranscript && sentenceId === undefined)) return null

  const timeMs = isTranscript ? nonNegativeNumber(entry.begintime) : undefined
  const before = isWeb ? earlier.filter(({ source }) => source === 'web') : earlier
  const number = before.length + 1
  return withoutGaps({
    id: coerceString(entry.id),
    taskId,
    source: isWeb ? ('web' as const) : ('audio' as const),
    module,
    number,
    label: timeMs === undefined ? String(number) : formatMsClock(timeMs),
    title: coerceString(entry.title),
    quote: coerceString(entry.quote),
    ...web,
    resourceRef: coerceString(entry.resource_ref),
    audioPublicId: toAudioPublicId(entry.audio_public_id) || toAudioPublicId(entry.audio_id),
    timeMs,
    sentenceId,
    channelId: wholeNumber(entry.channel_id),
    verified: entry.verified === true,
  })
}

function moduleOf({ resource_ref, module, audio_id }: JsonObject): string {
  const [, named] =
    /^audio:[^:]+:(summary|transcript|mindmap|todos)$/.exec(coerceString(resource_ref)) ?? []
  return named ?? (coerceString(module) || (!resource_ref && audio_id ? 'transcript' : ''))
}

const wholeNumber = (value: unknown) => (isWholeNumber(value) ? value : undefined)

/** What the links of citations in an answer begin with; the citation's id follows. */
export const citationLinkPrefix = '#agent-cite-'

/** Fenced blocks, also those whose end has not come yet, and code within a line. */
const code = /(```[^]*?(?:```|$)|~~~[^]*?(?:~~~|$)|`[^`\n]+`)/

/** Makes links of the markers of an answer, such as "[c1]". What is code stays as it is. */
export function linkCitationMarkers(markdown: string, citations: readonly AgentCitation[]): string {
  const labels = new Map(citations.map(({ id, label }) => [id, label]))
  const link = (_marker: string, id: string) => {
    const label = labels.get(id)
    return label === undefined ? '' : `[${label}](${citationLinkPrefix}${id})`
  }
  return besideCode(markdown, (text) => text.replace(/\[(c\d+)\]/g, link).replace(/\[c\d*$/, ''))
}

/** For elsewhere, where its markers lead nowhere. */
export const withoutCitationMarkers = (markdown: string): string =>
  besideCode(markdown, (text) => text.replace(/ ?\[c\d+\]/g, ''))

const besideCode = (markdown: string, edit: (text: string) => string) =>
  markdown
    .split(code)
    .map((piece, at) => (at % 2 ? piece : edit(piece)))
    .join('')

/** What stands on the badge of each link. */
export function citationLinkLabels(citations: readonly AgentCitation[]): Record<string, string> {
  return Object.fromEntries(
    citations.map(({ id, source, module, timeMs, label, number }) => {
      const isNamed = source === 'web' || module === 'todos' || timeMs !== undefined
      return [citationLinkPrefix + id, isNamed ? label : `[${number}]`]
    }),
  )
}

/** One source of each website, as many as there is room for. */
export function pickWebSourceIcons(citations: readonly AgentCitation[]): AgentCitation[] {
  const web = citations.filter(({ source }) => source === 'web')
  return uniqueBy(web, ({ hostname, favicon }) => hostname || favicon, 'first').slice(0, 4)
}
