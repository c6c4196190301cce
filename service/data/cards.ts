import { refusals } from '../refusals.ts'
import { overviewOf } from '../speech/overview.ts'
import { mindMap, speakerSummary, topicsIn } from '../speech/summaries.ts'
import { table, type World } from '../world.ts'
import { progressOf, taskStatusOf, type Task } from './progress.ts'
import { recordName } from './recordAnswers.ts'
import { onRecordEnd, recordNotes, type AudioRecord } from './records.ts'
import type { NumberedSentence } from './transcriptEdits.ts'
import { transcriptOf } from './transcripts.ts'
import { troubleIn } from './troubles.ts'

/** The app's own names: "35" is the mind map, and "36" the meeting template. */
export type CardKind = 'summary' | 'speaker_summary' | '35' | '36' | 'ai_notes' | 'user'

/** Something written about a recording. There is a row only when somebody ordered or changed it. */
export interface Card extends Task {
  /** Ends with the id of the record. */
  id: string
  record: string
  kind: CardKind
  title: string
  /** What people made of it; missing while it reads as the service wrote it. */
  content?: string
  /** The number of the meeting template, or 0. */
  template: number
}

export const cards = table<Card>('cards')

const alwaysThere: CardKind[] = ['summary', 'speaker_summary']

/** All that is written about a recording but for its notes, which belong to the record itself. */
export function cardsOf(world: World, record: AudioRecord): Card[] {
  if (progressOf(record).status !== 'success') return []
  const usual: CardKind[] = [...alwaysThere]
  // The samples show everything at once, and nobody could order anything for the examples.
  if (record.speech) usual.push('35')
  if (!record.space) usual.push('36')
  const known = new Map(usual.map((kind) => newCard(record, kind)).map((card) => [card.id, card]))
  for (const card of cards(world).all()) {
    if (card.record === record.id && card.kind !== 'ai_notes') known.set(card.id, card)
  }
  return [...known.values()]
}

export function newCard({ id: record }: AudioRecord, kind: CardKind, known: Partial<Card> = {}) {
  const id = `crd_${kind}_${record}`
  return { id, record, kind, title: '', template: 0, startedAt: 0, isFailure: false, ...known }
}

/** The id of the record that a card belongs to, by the id of the card. */
export function recordIdOf(card: string) {
  return /_(aud_\d+)$/.exec(card)?.[1] ?? ''
}

/** The card of a record that the id names, if there is one. */
export function findCard(world: World, record: AudioRecord | undefined, id: string) {
  return record && cardsOf(world, record).find((card) => card.id === id)
}

export function cardStatus(card: Card) {
  const status = taskStatusOf(card)
  return status === 'success' ? 'done' : status
}

/** "" as long as the service writes it, and when it has nothing to tell. */
export async function cardContent(world: World, record: AudioRecord, card: Card) {
  if (card.content !== undefined) return card.content
  if (cardStatus(card) !== 'done') return ''
  return contentFrom(await transcriptOf(world, record), record, card)
}

/** The same for those who have the transcript already. */
export function contentFrom(sentences: NumberedSentence[], record: AudioRecord, card: Card) {
  if (card.content !== undefined) return card.content
  if (cardStatus(card) !== 'done') return ''
  const { language } = record
  if (card.kind === 'speaker_summary') return speakerSummary(sentences, language)
  if (card.kind === '35') {
    return mindMap(recordName(record), sentences, language)
  }
  if (card.kind !== 'summary') return ''
  return topicsIn(sentences, language)
    .map(({ title, summary }) => `## ${title}\n\n${summary}`)
    .join('\n\n')
}

/** Puts what somebody wrote in the place of what stood there. */
export function writeCard(
  world: World,
  record: AudioRecord | undefined,
  id: string,
  content: unknown,
) {
  const card = findCard(world, record, id)
  if (!card) return refusals.notFound
  if (typeof content !== 'string' || card.kind === '36') return refusals.invalid
  cards(world).put({ ...card, content })
  return undefined
}

/** Has the service draw the mind map or fill in a template; both take it a while. */
export function orderCard(world: World, record: AudioRecord, kind: '35' | '36', template: number) {
  const id = newCard(record, kind).id
  const known = cards(world).get(id)
  if (known && ['pending', 'processing'].includes(cardStatus(known))) return known
  const isFailure = troubleIn(world).kind === 'fail'
  const card = newCard(record, kind, { template, startedAt: Date.now(), isFailure })
  cards(world).put(card)
  return card
}

/** The notes of a recording: what people made of those that were written while it was recorded. */
export async function notesOf(world: World, record: AudioRecord) {
  const edited = cards(world).get(newCard(record, 'ai_notes').id)?.content
  const written = edited ?? recordNotes(world).get(record.id)?.ai
  if (written || edited === '' || progressOf(record).status !== 'success') return written ?? ''
  const heard = (await transcriptOf(world, record)).flatMap(({ known }) => known ?? [])
  return overviewOf(heard, record.language)
}

onRecordEnd((world, ended) => cards(world).removeWhere(({ record }) => ended.has(record)))
