import type { AgentConversation } from '../data/agentConversations.ts'
import type { Source } from '../data/agentTasks.ts'
import { cardContent, findCard, newCard } from '../data/cards.ts'
import { progressOf } from '../data/progress.ts'
import { recordName } from '../data/recordAnswers.ts'
import { findRecord, listedRecords, type AudioRecord } from '../data/records.ts'
import { todos } from '../data/todos.ts'
import type { NumberedSentence } from '../data/transcriptEdits.ts'
import { transcriptOf } from '../data/transcripts.ts'
import type { Visit } from '../hosts.ts'
import type { World } from '../world.ts'
import { namesIn } from './mindMapNames.ts'

type SentenceSource = Extract<Source, { kind: 'sentence' }>

/** The sources of an answer by their ids: "c1" is the first one. */
export async function citationItems(
  visit: Visit,
  { space, session }: AgentConversation,
  sources: readonly Source[],
) {
  // What was said while people recorded is in their record later.
  const record = session ? recordedIn(visit.world, space, session) : undefined
  const sentences = record && (await sentencesOf(visit.world, record))
  return sources.map((source, index) => {
    const { title, quote } = source
    const known = { id: `c${index + 1}`, quote, verified: true }
    if (source.kind === 'web') {
      return { ...known, title, source_type: 'web', url: pageAddress(visit, source.path) }
    }
    const module = modules[source.kind]
    const arrived = source.kind === 'sentence' && source.session && sentences && record
    const id = arrived ? arrived.id : source.record
    return {
      ...known,
      title: titleNow(source, findRecord(visit.world, space, id)),
      source_type: 'audio',
      module,
      // Nobody can open what is still being recorded.
      resource_ref: id && `audio:${id}:${module}`,
      audio_public_id: id,
      ...(source.kind === 'sentence' && {
        begintime: source.begin,
        sentence_ids: [
          (arrived ? findSentence(sentences, source) : source)?.number ?? source.number,
        ],
        channel_id: 0,
      }),
    }
  })
}

const modules = { sentence: 'transcript', todo: 'todos', mindmap: 'mindmap' }

function pageAddress({ addressOf }: Visit, path: string) {
  return `${addressOf('website')}/${path}`
}

/** What became of a source: people may have corrected or deleted it since. */
export async function resolveSource(visit: Visit, { space }: AgentConversation, source: Source) {
  const record = recordOf(visit.world, space, source)
  const now = await currentSource(visit, space, source, record)
  const { quote } = source
  if (now?.quote === quote) {
    return { status: 'ready', title: titleNow(source, record), quote, href: now.href }
  }
  return { status: now ? 'stale' : 'unavailable', title: '', quote: '', href: '' }
}

/** People may have given the recording another one since. */
function titleNow({ title }: Source, record: AudioRecord | undefined) {
  return record ? recordName(record) : title
}

async function currentSource(
  visit: Visit,
  space: string,
  source: Source,
  record: AudioRecord | undefined,
) {
  const { world } = visit
  const { quote } = source
  if (source.kind === 'web') return { quote, href: pageAddress(visit, source.path) }
  const isHeardOnly = isHeard(source)
  if (isHeardOnly && !record) return { quote, href: '' }
  if (source.record && !record) return undefined
  const page = record ? `/detail/${record.id}` : ''

  if (source.kind === 'todo') {
    const todo = todos(world).get(source.todo)
    if (todo?.space !== space) return undefined
    return { quote: todoQuote(todo), href: page && `${page}?module=todos&todo=${todo.id}` }
  }
  if (!record) return undefined
  if (source.kind === 'mindmap') {
    const card = findCard(world, record, newCard(record, '35').id)
    const names = card && namesIn(await cardContent(world, record, card))
    return names && { quote: names.includes(quote) ? quote : '', href: page }
  }
  const sentences = await sentencesOf(world, record)
  if (!sentences) return isHeardOnly ? { quote, href: '' } : undefined
  const sentence = findSentence(sentences, source)
  const query = `module=transcript&t=${sentence?.begin}&sentence=${sentence?.number}&channel=0`
  return sentence && { quote: sentence.text, href: `${page}?${query}` }
}

/** The first line is what is to be done. */
export function todoQuote({ title, content }: { title: string; content: string }) {
  return [title, content].filter(Boolean).join('\n')
}

/** It was said in a recording that ran. */
function isHeard(source: Source): source is SentenceSource {
  return source.kind === 'sentence' && source.session !== ''
}

function recordOf(world: World, space: string, source: Source) {
  if (isHeard(source)) return recordedIn(world, space, source.session)
  return source.kind === 'web' ? undefined : findRecord(world, space, source.record)
}

function recordedIn(world: World, space: string, session: string) {
  return listedRecords(world, space).find((record) => record.session === session)
}

/** Undefined as long as the service still listens. */
async function sentencesOf(world: World, record: AudioRecord) {
  const { transcript } = progressOf(record)
  return transcript === 'success' ? transcriptOf(world, record) : undefined
}

/** The numbers of a running recording are others than those of its record. */
function findSentence(
  sentences: NumberedSentence[],
  { session, begin, number, quote }: SentenceSource,
) {
  const isThere = (one: NumberedSentence) => (session ? one.begin === begin : one.number === number)
  return sentences.find(isThere) ?? sentences.find(({ text }) => text === quote)
}
