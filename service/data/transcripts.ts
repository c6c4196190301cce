import { randomInt } from 'node:crypto'
import { createReadStream } from 'node:fs'
import type { Locale } from '../../src/texts.ts'
import { readText } from '../json.ts'
import { conversations } from '../speech/conversations.ts'
import { readLiveTranscript } from '../speech/liveTranscript.ts'
import { spokenTranscript } from '../speech/spoken.ts'
import { prepareTranscript, type Sentence } from '../speech/transcript.ts'
import type { World } from '../world.ts'
import { contentsOf, objects } from './objects.ts'
import { findRecord, type AudioRecord } from './records.ts'
import { withEdits, type NumberedSentence } from './transcriptEdits.ts'
import { withUnheard } from './unheardWords.ts'

/**
 * What was said in a recording: what the app heard while it recorded, else a prepared text. It is
 * never saved here: a recording of five hours has megabytes of it. What people change in it is saved
 * sentence by sentence, and laid over it.
 */
export async function transcriptOf(world: World, record: AudioRecord): Promise<NumberedSentence[]> {
  return (await transcriptReader(world, record))()
}

/**
 * Gives a function that looks at a record and its transcript at that very moment: whoever changes
 * something after a look must not wait in between. It finds nothing once the record is gone.
 */
export async function recordReader(world: World, space: string, id: string) {
  const known = findRecord(world, space, id)
  const read = known && (await transcriptReader(world, known))
  return () => {
    const record = findRecord(world, space, id)
    return record && read && { record, sentences: read() }
  }
}

async function transcriptReader(world: World, record: AudioRecord) {
  const live = await liveTranscript(world, record.liveTranscript)
  const said = live.length > 0 ? withUnheard(record, live) : preparedTranscript(record)
  const sentences = said.map((sentence, number) => ({ ...sentence, number }))
  return () =>
    withEdits(world, record.id, sentences).toSorted((one, other) => one.begin - other.begin)
}

/** Of each record as long as it stays as it is: pages of it are read one after the other. */
const prepared = new WeakMap<AudioRecord, Sentence[]>()

function preparedTranscript(record: AudioRecord) {
  const { speech, conversation, language, duration } = record
  const known =
    prepared.get(record) ??
    (speech
      ? spokenTranscript(speech, language)
      : prepareTranscript(conversation, language, duration * 1000))
  prepared.set(record, known)
  return known
}

/** Transcripts are read page by page: the latest ones stay at hand, by the place of their file. */
const latest = new Map<string, Sentence[]>()
const keptAtHand = 4

/** What the app heard while it recorded; empty when there is no such file. */
export async function liveTranscript(world: World, key: string): Promise<Sentence[]> {
  const object = objects(world).get(key)
  if (!object) return []
  const path = contentsOf(world, object)
  const known =
    latest.get(path) ?? (await readLiveTranscript(await readText(createReadStream(path))))
  latest.delete(path)
  latest.set(path, known)
  for (const old of [...latest.keys()].slice(0, -keptAtHand)) latest.delete(old)
  return known
}

/** Tells which conversation was recorded; "" when it is none that the service knows. */
export async function recordedConversation(world: World, liveKey: string) {
  const live = await liveTranscript(world, liveKey)
  return live.find(({ known }) => known)?.known?.conversation ?? (live.length > 0 ? '' : undefined)
}

export function anyConversation() {
  const names = Object.keys(conversations)
  return names[randomInt(names.length)] ?? ''
}

/** What is spoken, by the app's name for it. Its usual choice leaves that open: then as the reader. */
export function languageOf(spoken: string, reader: Locale): Locale {
  if (spoken === '' || spoken === 'zh,en') return reader
  if (spoken === 'ja') return 'ja-JP'
  return spoken === 'yue' ? 'zh-TW' : 'en-US'
}
