import { setImmediate } from 'node:timers/promises'
import { amount, objectList, readJsonObject, texts, type JsonObject } from '../json.ts'
import { knownSentence, sentenceBehind } from './conversations.ts'
import { languageSaid } from './languages.ts'
import { voiceOf, type Sentence } from './transcript.ts'

const atOnce = 100

/**
 * Reads the file that the app writes while it records: one sentence after the other, each with a
 * comma behind it. A corrected sentence stands there again, without a text when it was none; one that
 * the phone didn't finish writing is left out.
 */
export async function readLiveTranscript(file: string): Promise<Sentence[]> {
  const byBegin = new Map<number, Sentence | undefined>()
  const pieces = file.split(/,(?=\{"begin_time":\d+,"sentence_end")/)
  for (const [index, piece] of pieces.entries()) {
    // Hours of speech take a while: others have their turn in between.
    if (index % atOnce === atOnce - 1) await setImmediate()
    const read = readJsonObject(piece.replace(/,\s*$/, ''))
    if (read) byBegin.set(amount(read, 'begin_time'), readSentence(read))
  }
  const sentences = [...byBegin.values()].filter((sentence) => sentence !== undefined)
  const inOrder = sentences.toSorted((one, other) => one.begin - other.begin)
  for (const [place, sentence] of inOrder.entries()) {
    sentence.known = knownBeside(sentence, inOrder[place - 1], inOrder[place + 1]) ?? sentence.known
  }
  return withSpeakers(inOrder)
}

/** Many sentences begin with the same word: of one that was cut off there, those beside it tell more. */
function knownBeside({ text }: Sentence, before?: Sentence, after?: Sentence) {
  const next = before?.known && sentenceBehind(before.known)
  const last = after?.known && sentenceBehind(after.known, -1)
  return [next, last].find((known) => known && languageSaid(text, known))
}

/**
 * Tells the voices apart, also those of different conversations in one recording. Who speaks first
 * keeps their number when others are added behind.
 */
export function withSpeakers(sentences: Sentence[]) {
  const voices = new Set(sentences.flatMap(({ known }) => (known ? voiceOf(known) : [])))
  const speakers = [...voices]
  return sentences.map((sentence) =>
    sentence.known ? { ...sentence, speaker: speakers.indexOf(voiceOf(sentence.known)) } : sentence,
  )
}

function readSentence(read: JsonObject): Sentence | undefined {
  const { text, translation_text: translation } = texts(read, 'text', 'translation_text')
  if (!text.trim()) return undefined
  const words = objectList(read, 'words').map((word) => ({
    ...texts(word, 'text', 'punctuation'),
    begin: amount(word, 'begin_time'),
    end: amount(word, 'end_time'),
  }))
  const begin = amount(read, 'begin_time')
  const end = Math.max(begin, amount(read, 'end_time') || (words.at(-1)?.end ?? 0))
  const known = knownSentence(text)
  return { begin, end, speaker: 0, text, words, translation, known }
}
