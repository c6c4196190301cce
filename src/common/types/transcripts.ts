import {
  coerceObject,
  coerceString,
  finiteNumberOr,
  jsonNumber,
  listOf,
  optional,
  recordOf,
  trimmedString,
} from '../json'
import type { ListStatus, RecordingSource } from './recording'

/** Sentences of a finished transcript. All times are in ms from the start of the recording. */
export interface TranscriptPage {
  transcripts: TranscriptBody
  audio_id: number
  /** The language that was recognised. */
  language: string
  audio_info: AudioInfo
  transcript_status: ListStatus
}

export interface TranscriptBody {
  /** The whole transcript. */
  text: string
  sentences: TranscriptSentence[]
}

export interface TranscriptSentence {
  /** Names the sentence within its record. */
  sentenceid: number
  /** The audio channel that it was heard on. */
  channelid: number
  begintime: number
  endtime: number
  /** -1 when nobody knows who spoke. */
  speakerid: number
  text: string
  words: TranscriptWord[]
  /** By language code. */
  translations: Record<string, string>
  /** In the language that the transcript was asked for. */
  translation_text: string
}

export interface TranscriptWord {
  text: string
  /** What follows the word. */
  punctuation: string
  begintime: number
  endtime: number
}

export interface AudioInfo {
  file_name: string
  /** In seconds. */
  duration: number
  source: RecordingSource
  format: string
}

/** The people who speak in a record. */
export interface SpeakerInfo {
  speaker_total?: number
  speaker_name_map: SpeakerName[]
}

export interface SpeakerName {
  /** The `speakerid` of this person's sentences. */
  speaker_id: number
  /** "" for somebody whose picture alone is known. */
  name: string
  /** URL of a picture; "" when there is none. */
  avatar: string
}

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

const readPage = recordOf<Omit<TranscriptPage, 'transcripts'>>({
  audio_id: finiteNumberOr,
  language: coerceString,
  audio_info: recordOf<AudioInfo>({
    file_name: coerceString,
    duration: finiteNumberOr,
    source: coerceString,
    format: coerceString,
  }),
  transcript_status: coerceString,
})

const readSentence = recordOf<Omit<TranscriptSentence, 'channelid'>>({
  sentenceid: numberOrMinusOne,
  begintime: numberOrMinusOne,
  endtime: finiteNumberOr,
  speakerid: numberOrMinusOne,
  text: coerceString,
  words: listOf(
    recordOf<TranscriptWord>({
      text: coerceString,
      punctuation: coerceString,
      begintime: finiteNumberOr,
      endtime: finiteNumberOr,
    }),
  ),
  translations: readTexts,
  translation_text: coerceString,
})

function numberOrMinusOne(value: unknown) {
  return finiteNumberOr(value, -1)
}

function readTexts(value: unknown): Record<string, string> {
  const entries = Object.entries(coerceObject(value))
  return Object.fromEntries(
    entries.filter((entry): entry is [string, string] => typeof entry[1] === 'string'),
  )
}

export const readSpeakerInfo = recordOf<SpeakerInfo>({
  speaker_total: optional(finiteNumberOr),
  speaker_name_map: listOf((value) => {
    const speaker = readSpeakerName(value)
    return Number.isInteger(speaker.speaker_id) && speaker.speaker_id >= 0 ? speaker : null
  }),
})

const readSpeakerName = recordOf<SpeakerName>({
  speaker_id: numberOrMinusOne,
  name: coerceString,
  avatar: trimmedString,
})
