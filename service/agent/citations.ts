import type { AgentConversation } from '../data/agentConversations.ts'
import type { Source } from '../data/agentTasks.ts'
import { cardContent, findCard, newCard } from '../data/cards.ts'
import { progressOf } from '../data/progress.ts'
import { findRecord, listedRecords, type AudioRecord } from '../data/records.ts'
import type { NumberedSentence } from '../data/transcriptEdits.ts'
import { transcriptOf } from '../data/transcripts.ts'
import { todos } from '../data/todos.ts'
import type { Visit } from '../hosts.ts'
import type { World } from '../world.ts'
import { namesIn } from './mindMapNames.ts'

type SentenceSource = Extract<Source, { kind: 'sentence' }>

/** The sources of an answer by their ids: "c1" is the first one. */
export function citationItems(
  visit: Visit,
  { space }: AgentConversation,
  sources: readonly Source[],
) {
  return Promise.all(
    sources.map(async (source, index) => ({
      id: `c${index + 1}`,
      title: source.title,
      quote: source.quote,
      verified: true,
      ...(await placeItem(visit, space, source)),
    })),
  )
}

async function placeItem(visit: Visit, space: string, source: Source) {
  if (source.kind === 'web') return { source_type: 'web', url: pageAddress(visit, source.path) }
  if (source.kind !== 'sentence') {
    const module = source.kind === 'todo' ? 'todos' : 'mindmap'
    return { source_type: 'audio', module, ...recordItem(source.record, module) }
  }
  const place = await currentSentence(visit.world, space, source)
  return {
    source_type: 'audio',
    module: 'transcript',
    begintime: source.begin,
    sentence_ids: [place?.sentence?.number ?? source.number],
    channel_id: 0,
    ...recordItem(place?.record.id ?? source.record, 'transcript'),
  }
}

/** Nobody can open what is still being recorded. */
function recordItem(record: string, module: string) {
  return { resource_ref: record && `audio:${record}:${module}`, audio_public_id: record }
}

export function pageAddress({ addressOf }: Pick<Visit, 'addressOf'>, path: string) {
  return `${addressOf('website')}/${path}`
}

/** What became of a source: people may have corrected or deleted it since. */
export async function resolveSource(visit: Visit, { space }: AgentConversation, source: Source) {
  const now = await currentSource(visit, space, source)
  if (!now) return { status: 'unavailable', title: '', quote: '', href: '' }
  const { title, quote } = source
  if (now.quote !== quote) return { status: 'stale', title: '', quote: '', href: '' }
  return { status: 'ready', title, quote, href: now.href }
}

async function currentSource(visit: Visit, space: string, source: Source) {
  const { world } = visit
  if (source.kind === 'web') return { quote: source.quote, href: pageAddress(visit, source.path) }
  if (source.kind === 'sentence') {
    const place = await currentSentence(world, space, source)
    if (!place) return source.record ? undefined : { quote: source.quote, href: '' }
    const { record, sentence } = place
    if (!sentence) return undefined
    const query = `module=transcript&t=${sentence.begin}&sentence=${sentence.number}&channel=0`
    return { quote: sentence.text, href: `/detail/${record.id}?${query}` }
  }

  const record = findRecord(world, space, source.record)
  if (source.record && !record) return undefined
  const page = record ? `/detail/${record.id}` : ''
  if (source.kind === 'todo') {
    const todo = todos(world).get(source.todo)
    if (todo?.space !== space) return undefined
    return { quote: todoQuote(todo), href: page && `${page}?module=todos&todo=${todo.id}` }
  }
  const card = record && findCard(world, record, newCard(record, '35').id)
  if (!card) return undefined
  const names = namesIn(await cardContent(world, record, card))
  return { quote: names.includes(source.quote) ? source.quote : '', href: page }
}

/** The first line is what is to be done. */
export function todoQuote({ title, content }: { title: string; content: string }) {
  return [title, content].filter(Boolean).join('\n')
}

/** Where a sentence stands by now: what was said while people recorded is in their record later. */
async function currentSentence(
  world: World,
  space: string,
  source: SentenceSource,
): Promise<{ record: AudioRecord; sentence?: NumberedSentence } | undefined> {
  const record = source.record
    ? findRecord(world, space, source.record)
    : listedRecords(world, space).find(({ session }) => session === source.session)
  if (!record || progressOf(record).transcript !== 'success') return undefined
  const sentences = await transcriptOf(world, record)
  const isIt = source.record
    ? ({ number }: NumberedSentence) => number === source.number
    : ({ begin }: NumberedSentence) => begin === source.begin
  const sentence = sentences.find(isIt) ?? sentences.find(({ text }) => text === source.quote)
  return { record, sentence }
}
