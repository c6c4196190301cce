import {
  coerceBoolean,
  coerceString,
  finiteNumberOr,
  jsonNumber,
  listOf,
  optional,
  recordOf,
} from '../json'

/** All times are in ms from the start of the recording. */
export interface LiveWord {
  begin_time: number
  end_time: number
  /** What follows the word; "" when nothing does. */
  punctuation: string
  text: string
}

export interface LiveSentence {
  /** Names the sentence: a later result with the same time replaces its text. */
  begin_time: number
  /** Until then the service may still change it. */
  sentence_end: boolean
  text: string
  words: LiveWord[]
  end_time?: number
  /** "translate" for the translation of the sentence that begins at the same time. */
  text_type: string
  translation_text: string
}

/** A message of the speech recognition. */
export interface AsrMessage {
  /** "result" brings a sentence; the other types speak of the connection. */
  type: string
  data?: LiveSentence
  timestamp?: number
  session_id?: string
  /** Why the service takes no more audio. */
  code?: string
}

/** A line of the recording engine's own log, which developers can read in the app. */
export interface RecordingLogEntry {
  /** Local time of day. */
  time: string
  /** What happened, such as "WEBSOCKET_OPEN". */
  type: string
  text: string
}

const readWord = recordOf<LiveWord>({
  begin_time: finiteNumberOr,
  end_time: finiteNumberOr,
  punctuation: coerceString,
  text: coerceString,
})

const readSentence = recordOf<Omit<LiveSentence, 'end_time'>>({
  begin_time: finiteNumberOr,
  sentence_end: coerceBoolean,
  text: coerceString,
  words: listOf(readWord),
  text_type: coerceString,
  translation_text: coerceString,
})

/** A sentence without an end ends with its last word. */
export function readLiveSentence(value: unknown): LiveSentence {
  const sentence = readSentence(value)
  const end_time = jsonNumber(value, 'end_time') ?? sentence.words.at(-1)?.end_time ?? 0
  return { ...sentence, end_time }
}

export const readAsrMessage = recordOf<AsrMessage>({
  type: coerceString,
  data: optional(readLiveSentence),
  timestamp: optional(finiteNumberOr),
  session_id: optional(coerceString),
  code: optional(coerceString),
})
