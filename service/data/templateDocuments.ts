import { isLocale, textIn, type Locale, type Text } from '../../src/texts.ts'
import {
  filledIn,
  meetingTemplates,
  type Material,
  type MeetingTemplate,
} from '../documents/meetingTemplates.ts'
import { writeDocument } from '../documents/writeDocument.ts'
import type { Visit } from '../hosts.ts'
import { conversationNamed } from '../speech/conversations.ts'
import { topicsIn } from '../speech/summaries.ts'
import type { Sentence } from '../speech/transcript.ts'
import type { World } from '../world.ts'
import { cardStatus, findCard, recordIdOf, type Card } from './cards.ts'
import { chaptersOf } from './chapters.ts'
import { at, exampleById } from './examples.ts'
import { signedAddress } from './objectAddresses.ts'
import { recordName } from './recordAnswers.ts'
import { newRecord, records, type AudioRecord } from './records.ts'
import { speakerNamer } from './speakers.ts'
import { todosOf } from './todos.ts'
import { transcriptOf } from './transcripts.ts'

/** Where the Word file of a filled-in template lies; "" as long as it isn't written. */
export function documentAddress(visit: Visit, card: Card) {
  return cardStatus(card) === 'done' ? signedAddress(visit, `documents/${card.id}.docx`) : ''
}

export function templateAddress(visit: Visit, { id }: MeetingTemplate, locale: Locale) {
  return signedAddress(visit, `documents/template-${id}-${locale}.docx`)
}

/** Documents are written whenever somebody reads them, so that they show the latest names. */
export async function documentAt(world: World, key: string) {
  const name = /^documents\/(.+)\.docx$/.exec(key)?.[1] ?? ''
  const [, id, language] = /^template-(\d+)-(.+)$/.exec(name) ?? []
  const template = meetingTemplates.find((one) => one.id === Number(id))
  if (template && isLocale(language)) {
    const blocks = await sampleOf(world, template, language)
    return writeDocument('word', { language, blocks })
  }

  const recordId = recordIdOf(name)
  const record = records(world).get(recordId) ?? exampleById(recordId)
  const card = findCard(world, record, name)
  const blocks = record && card && (await templateOf(world, record, card))
  return blocks && writeDocument('word', { language: record.language, blocks })
}

/** What a filled-in template says; undefined for other cards, and as long as it isn't written. */
export async function templateOf(world: World, record: AudioRecord, card: Card) {
  if (card.kind !== '36' || cardStatus(card) !== 'done') return undefined
  const chosen = card.template || recommendedTemplate(record)
  const used = meetingTemplates.find((one) => one.id === chosen)
  const todos = todosOf(world, record).filter(({ proposal }) => !proposal)
  const material = await materialOf(world, record, speakerNamer(world, record), todos)
  return used && filledIn(used, material, record.language)
}

/** 0 when none suits it. */
export function recommendedTemplate({ conversation }: AudioRecord) {
  return meetingTemplates.find(({ suits }) => conversation && suits === conversation)?.id ?? 0
}

/** A template as it reads for a recording that it suits. */
export async function sampleOf(world: World, template: MeetingTemplate, language: Locale) {
  const conversation = template.suits || 'market'
  const heard = conversationNamed(conversation)
  const record = newRecord({
    space: '',
    manager: '',
    sound: '',
    conversation,
    language,
    title: heard && textIn(language, heard.title),
    ...at(new Date(2026, 0, 15, 10).getTime()),
  })
  const speakers = (heard?.speakers ?? []).map((name) => textIn(language, name))
  const todos = (heard?.suggestions ?? []).map(([speaker, text]) => ({
    title: textIn(language, text),
    assignee: speakers[speaker],
  }))
  return filledIn(
    template,
    await materialOf(world, record, (number) => speakers[number] ?? '', todos),
    language,
  )
}

async function materialOf(
  world: World,
  record: AudioRecord,
  nameOf: (speaker: number) => string,
  todos: { title: string; assignee?: string; deadline?: string }[],
): Promise<Material> {
  const { language, duration, createdAt } = record
  const sentences = await transcriptOf(world, record)
  const linesFrom = (start: number, end: number) =>
    sentences.filter(({ begin }) => begin >= start && begin < end)
  const minutes = Math.max(1, Math.round((duration || lengthOf(sentences)) / 60))
  return {
    title: recordName(record),
    date: new Date(createdAt).toLocaleString(language, { dateStyle: 'long', timeStyle: 'short' }),
    length: textIn(language, minutesLong, { minutes }),
    speakers: [...new Set(sentences.map(({ speaker }) => nameOf(speaker)))],
    points: pointsOf(sentences).map((point) => textIn(language, point)),
    topics: topicsIn(sentences, language),
    chapters: chaptersOf(record, sentences).map(({ title, start_ms, end_ms }) => ({
      title,
      lines: linesFrom(start_ms, end_ms || Infinity).map(({ speaker, text }) => ({
        speaker: nameOf(speaker),
        text,
      })),
    })),
    todos: todos.map(({ title, assignee = '', deadline = '' }) => ({
      title,
      assignee,
      deadline: deadline.slice(0, 16),
    })),
  }
}

const minutesLong: Text = ['{minutes} 分钟', '{minutes} 分鐘', '{minutes} min', '{minutes}分']

function pointsOf(sentences: Sentence[]) {
  const names = new Set(sentences.flatMap(({ known }) => known?.conversation ?? []))
  return [...names].flatMap((name) => conversationNamed(name)?.topics ?? [])
}

/** In seconds. */
function lengthOf(sentences: Sentence[]) {
  return (sentences.at(-1)?.end ?? 0) / 1000
}
