import {
  coerceObject,
  coerceString,
  finiteNumberOr,
  jsonNumber,
  listOf,
  optional,
  recordOf,
  trimmedString,
  type ReadBy,
} from '../json'
import { readListStatus, readSource } from './recording'

export type TranscriptWord = ReadBy<typeof readWord>
const readWord = recordOf({
  text: coerceString,
  /** What follows the word. */
  punctuation: coerceString,
  begintime: finiteNumberOr,
  endtime: finiteNumberOr,
})

export interface TranscriptSentence extends ReadBy<typeof readSentence> {
  /** The audio channel that it was heard on. */
  channelid: number
}

const readSentence = recordOf({
  /** Names the sentence within its record. */
  sentenceid: numberOrMinusOne,
  begintime: numberOrMinusOne,
  endtime: finiteNumberOr,
  /** -1 when nobody knows who spoke. */
  speakerid: numberOrMinusOne,
  text: coerceString,
  words: listOf(readWord),
  /** By language code. */
  translations: readTexts,
  /** In the language that the transcript was asked for. */
  translation_text: coerceString,
})

export interface TranscriptBody {
  /** The whole transcript. */
  text: string
  sentences: TranscriptSentence[]
}

export type AudioInfo = ReadBy<typeof readAudioInfo>
const readAudioInfo = recordOf({
  file_name: coerceString,
  /** In seconds. */
  duration: finiteNumberOr,
  source: readSource,
  format: coerceString,
})

/** Sentences of a finished transcript. All times are in ms from the start of the recording. */
export interface TranscriptPage extends ReadBy<typeof readPage> {
  transcripts: TranscriptBody
}

const readPage = recordOf({
  audio_id: finiteNumberOr,
  /** The language that was recognised. */
  language: coerceString,
  audio_info: readAudioInfo,
  transcript_status: readListStatus,
})

/** Null when there are no sentences or one can't be placed: a gap would look like silence. */
export function readTranscriptPage(value: unknown): TranscriptPage | null {
  const body = coerceObject(coerceObject(value).transcripts)
  if (!Array.isArray(body.sentences)) return null
  const sentences = body.sentences.map((sentence) => ({
    ...readSentence(sentence),
    channelid: channelOf(sentence) ?? channelOf(body) ?? 0,
  }))
  if (!sentences.every(isPlaced)) return null
  return { ...readPage(value), transcripts: { text: coerceString(body.text), sentences } }
}

function isPlaced({ sentenceid, begintime }: TranscriptSentence) {
  return Number.isInteger(sentenceid) && sentenceid >= 0 && begintime >= 0
}

function channelOf(value: unknown) {
  return jsonNumber(value, 'channel_id') ?? jsonNumber(value, 'channelid')
}

function numberOrMinusOne(value: unknown) {
  return finiteNumberOr(value, -1)
}

function readTexts(value: unknown): Record<string, string> {
  const entries = Object.entries(coerceObject(value))
  return Object.fromEntries(
    entries.filter((entry): entry is [string, string] => typeof entry[1] === 'string'),
  )
}

export type SpeakerName = ReadBy<typeof readSpeakerName>
const readSpeakerName = recordOf({
  /** The `speakerid` of this person's sentences. */
  speaker_id: numberOrMinusOne,
  /** "" for somebody whose picture alone is known. */
  name: coerceString,
  /** URL of a picture; "" when there is none. */
  avatar: trimmedString,
})

/** The people who speak in a record. */
export type SpeakerInfo = ReadBy<typeof readSpeakerInfo>
export const readSpeakerInfo = recordOf({
  speaker_total: optional(finiteNumberOr),
  speaker_name_map: listOf((value) => {
    const speaker = readSpeakerName(value)
    return Number.isInteger(speaker.speaker_id) && speaker.speaker_id >= 0 ? speaker : null
  }),
})
