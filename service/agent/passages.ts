import { setImmediate } from 'node:timers/promises'
import { isLocale, textIn, type Locale, type Text } from '../../src/texts.ts'
import type { Source } from '../data/agentTasks.ts'
import { cardContent, findCard, newCard } from '../data/cards.ts'
import { heardSoFar } from '../data/heardSentences.ts'
import { progressOf } from '../data/progress.ts'
import { recordName } from '../data/recordAnswers.ts'
import type { AudioRecord } from '../data/records.ts'
import { todos, todosOf, type Todo } from '../data/todos.ts'
import { transcriptOf } from '../data/transcripts.ts'
import { appName } from '../locale.ts'
import type { KnownSentence } from '../speech/conversations.ts'
import { articles } from '../website/articles.ts'
import type { World } from '../world.ts'
import { todoQuote } from './citations.ts'
import { pointsIn } from './mindMapNames.ts'

/** Something that an answer can repeat, with its place. */
export interface Passage {
  text: string
  language: Locale
  source: Source
  /** What people call it, whatever stands in it. */
  name?: typeof toDo | typeof chapter
}

/** No word of a question looks like these. */
export const toDo = '#to-do'
export const chapter = '#chapter'

/** What was said in recordings, and what was written of it. */
export async function* passagesIn(world: World, some: AudioRecord[]): AsyncGenerator<Passage> {
  for (const record of some) {
    // A long transcript takes a while to read: others have their turn before the next one.
    await setImmediate()
    if (progressOf(record).transcript !== 'success') continue
    const { id, language } = record
    const title = recordName(record)
    const sentences = await transcriptOf(world, record)
    const place = { record: id, session: '', title }
    yield* chapterPassages(sentences, place, language)
    yield* sentencePassages(sentences, place, language)
    for (const todo of todosOf(world, record)) {
      if (!todo.proposal) yield todoPassage(todo, title, language)
    }
    const card = findCard(world, record, newCard(record, '35').id)
    for (const text of card ? pointsIn(await cardContent(world, record, card)) : []) {
      yield { text, language, source: { kind: 'mindmap', record: id, title, quote: text } }
    }
  }
}

/** What was said so far in a recording that runs. */
export function* passagesHeard(world: World, session: string, reader: Locale): Generator<Passage> {
  const sentences = heardSoFar(world, session)
  const language = sentences.map((heard) => heard.language).find(isLocale) ?? reader
  const place = { record: '', session, title: '' }
  yield* chapterPassages(sentences, place, language)
  yield* sentencePassages(sentences, place, language)
}

/** Those of a space that belong to no recording. */
export function* ownTodos(world: World, space: string, reader: Locale): Generator<Passage> {
  for (const todo of todos(world).all()) {
    if (todo.space === space && !todo.record) yield todoPassage(todo, '', reader)
  }
}

interface Said {
  number: number
  begin: number
  text: string
  known?: KnownSentence
}

type Place = Pick<Extract<Source, { kind: 'sentence' }>, 'record' | 'session' | 'title'>

function* sentencePassages(sentences: Said[], place: Place, language: Locale) {
  for (const said of sentences) yield { text: said.text, language, source: sourceOf(said, place) }
}

/** Each stands where its first sentence does. */
function* chapterPassages(sentences: Said[], place: Place, language: Locale): Generator<Passage> {
  for (const [index, said] of sentences.entries()) {
    const begun = said.known?.chapter
    if (!begun || begun === sentences[index - 1]?.known?.chapter) continue
    const [title, summary] = [begun.title, begun.summary].map((one) => textIn(language, one))
    const text = textIn(language, titled, { title: title ?? '', summary: summary ?? '' })
    yield { text, language, source: sourceOf(said, place), name: chapter }
  }
}

const titled: Text = [
  '{title}：{summary}',
  '{title}：{summary}',
  '{title}: {summary}',
  '{title}：{summary}',
]

function sourceOf({ number, begin, text }: Said, place: Place): Source {
  return { kind: 'sentence', ...place, number, begin, quote: text }
}

function todoPassage(todo: Todo, title: string, language: Locale): Passage {
  const quote = todoQuote(todo)
  const source: Source = { kind: 'todo', record: todo.record, todo: todo.id, title, quote }
  // Who asks what there is to do doesn't mean what is done.
  return { text: quote, language, source, ...(todo.status !== 'done' && { name: toDo }) }
}

/** Each language of the service's own website has its paths. */
const websitePaths: Record<Locale, string> = {
  'zh-CN': 'cn/',
  'zh-TW': '',
  'en-US': 'en/',
  'ja-JP': 'ja/',
}

export function* websitePassages({ region }: World, reader: Locale): Generator<Passage> {
  const app = appName(region, reader)
  for (const [path, { title, paragraphs }] of Object.entries(articles)) {
    const heading = textIn(reader, title, { app })
    for (const paragraph of paragraphs) {
      const text = textIn(reader, paragraph, { app }).replace(/<[^>]+>/g, '')
      const source = {
        kind: 'web',
        path: websitePaths[reader] + path,
        title: heading,
        quote: text,
      } as const
      yield { text, language: reader, source }
    }
  }
}
