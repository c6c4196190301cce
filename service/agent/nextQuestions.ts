import { setImmediate } from 'node:timers/promises'
import { isLocale, textIn, type Locale } from '../../src/texts.ts'
import type { Source } from '../data/agentTasks.ts'
import { heardSoFar } from '../data/heardSentences.ts'
import { progressOf } from '../data/progress.ts'
import { transcriptOf } from '../data/transcripts.ts'
import type { World } from '../world.ts'
import { answerTexts } from './answerTexts.ts'
import type { Place } from './place.ts'
import { stemOf, tellingWords, wordsIn } from './words.ts'

const most = 3

/** Proposes chapters that the answer left out, if their titles have words that were said in them. */
export async function nextQuestions(
  world: World,
  place: Place,
  sources: Source[],
  reader: Locale,
): Promise<string[]> {
  const { sentences, language } = await saidAt(world, place, sources, reader)
  const cited = new Set(sources.map((source) => (source.kind === 'sentence' ? source.number : -1)))
  const chapters = new Map(
    sentences.flatMap(({ known }) => (known ? [[known.chapter, new Set<string>()]] : [])),
  )
  for (const { known, text, number } of sentences) {
    if (!known) continue
    // As in a search, others have their turn after each.
    await setImmediate()
    if (cited.has(number)) chapters.delete(known.chapter)
    for (const word of wordsIn(text, language)) chapters.get(known.chapter)?.add(stemOf(word))
  }
  return [...chapters]
    .map(([{ title }, said]) => ({ topic: textIn(language, title), said }))
    .filter(({ topic, said }) =>
      [...tellingWords(topic, language)].some((word) => said.has(stemOf(word))),
    )
    .slice(0, most)
    .map(({ topic }) => textIn(reader, answerTexts.next, { topic }))
}

/** In the recording that the answer comes from, else in the latest one. */
async function saidAt(world: World, place: Place, sources: Source[], reader: Locale) {
  if (place.session) {
    const sentences = heardSoFar(world, place.session)
    const language = sentences.map((heard) => heard.language).find(isLocale) ?? reader
    return { sentences, language }
  }
  const cited = sources.flatMap((source) => (source.kind === 'sentence' ? source.record : []))
  const record = place.records.find(({ id }) => id === cited[0]) ?? place.records[0]
  const isReady = record && progressOf(record).transcript === 'success'
  const sentences = isReady ? await transcriptOf(world, record) : []
  return { sentences, language: record?.language ?? reader }
}
