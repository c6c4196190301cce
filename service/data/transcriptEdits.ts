import { objectList, readObject, texts, type JsonObject } from '../json.ts'
import { refusals } from '../refusals.ts'
import type { Sentence } from '../speech/transcript.ts'
import { table, type World } from '../world.ts'
import { onRecordEnd, type AudioRecord } from './records.ts'

/** What people changed in a sentence of a recording. */
interface SentenceEdit {
  /** Made of the two that follow. */
  id: string
  record: string
  /** Its number in the transcript. */
  sentence: number
  text?: string
  speaker?: number
  /** Its translations, by the app's code of the language. */
  translations?: Record<string, string>
}

const edits = table<SentenceEdit>('sentenceEdits')

export function editSentence(
  world: World,
  record: string,
  sentence: number,
  { translations, ...change }: Pick<SentenceEdit, 'text' | 'speaker' | 'translations'>,
) {
  const id = `${record}/${sentence}`
  const known = edits(world).get(id)
  const all = { ...known?.translations, ...translations }
  edits(world).put({ ...known, ...change, id, record, sentence, translations: all })
}

/** In characters: much more than anybody says in one. */
const longestSentence = 20_000

/** All sentences of a request are corrected, or none. */
export function correctSentences(
  world: World,
  record: AudioRecord,
  sentences: NumberedSentence[],
  body: JsonObject,
) {
  const byNumber = new Map<unknown, NumberedSentence>(
    sentences.map((sentence) => [sentence.number, sentence]),
  )
  const changes = objectList(body, 'sentences').flatMap((edit) => {
    const sentence = byNumber.get(edit.sentence_id)
    if (!sentence || typeof edit.text !== 'string') return []
    const given = readObject(edit, 'translations') ?? {}
    const translations = texts(given, ...Object.keys(given))
    const written = [edit.text, ...Object.values(translations)]
    if (written.some(({ length }) => length > longestSentence)) return []
    // One whose text stays also keeps the words as they were heard.
    return {
      number: sentence.number,
      translations,
      ...(edit.text !== sentence.text && { text: edit.text }),
    }
  })
  const areSound = Array.isArray(body.sentences) && changes.length === body.sentences.length
  if (!areSound || changes.length === 0 || body.channel_id !== 0) return refusals.invalid
  for (const { number, ...edit } of changes) editSentence(world, record.id, number, edit)
  return undefined
}

/** By its number, people change a sentence. It stays the same when others are found before it. */
export type NumberedSentence = Sentence & { number: number }

/** A corrected sentence has no words of its own any more: they are timed anew. */
export function withEdits(
  world: World,
  record: string,
  sentences: NumberedSentence[],
): NumberedSentence[] {
  const own = editsOf(world, record)
  if (own.length === 0) return sentences
  const edited = [...sentences]
  for (const { sentence: place, text, speaker, translations } of own) {
    const sentence = sentences[place]
    if (!sentence) continue
    edited[place] = {
      ...sentence,
      speaker: speaker ?? sentence.speaker,
      corrections: translations,
      ...(text !== undefined && { text, words: undefined }),
    }
  }
  return edited
}

export function removeTranslationEdits(world: World, record: string) {
  for (const edit of editsOf(world, record)) edits(world).put({ ...edit, translations: {} })
}

function editsOf(world: World, record: string) {
  return edits(world)
    .all()
    .filter((edit) => edit.record === record)
}

onRecordEnd((world, ended) => edits(world).removeWhere(({ record }) => ended.has(record)))
