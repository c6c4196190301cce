import {
  coerceBoolean,
  coerceString,
  finiteNumberOr,
  jsonNumber,
  listOf,
  optional,
  recordOf,
  type ReadBy,
} from '../json'

/** All times are in ms from the start of the recording. */
export type LiveWord = ReadBy<typeof readWord>
const readWord = recordOf({
  begin_time: finiteNumberOr,
  end_time: finiteNumberOr,
  /** What follows the word; "" when nothing does. */
  punctuation: coerceString,
  text: coerceString,
})

const readSentence = recordOf({
  /** Names the sentence: a later result with the same time replaces its text. */
  begin_time: finiteNumberOr,
  /** Until then the service may still change it. */
  sentence_end: coerceBoolean,
  text: coerceString,
  words: listOf(readWord),
  /** "translate" for the translation of the sentence that begins at the same time. */
  text_type: coerceString,
  translation_text: coerceString,
})

export interface LiveSentence extends ReadBy<typeof readSentence> {
  end_time?: number
  /** Of its translation: the user may choose another one for what follows. */
  translationLanguage?: string
}

/** A sentence without an end ends with its last word. */
export function readLiveSentence(value: unknown): LiveSentence {
  const sentence = readSentence(value)
  const end_time = jsonNumber(value, 'end_time') ?? sentence.words.at(-1)?.end_time ?? 0
  return { ...sentence, end_time }
}

/** A message of the speech recognition. */
export type AsrMessage = ReadBy<typeof readAsrMessage>
export const readAsrMessage = recordOf({
  /** "result" brings a sentence; the other types speak of the connection. */
  type: coerceString,
  data: optional(readLiveSentence),
  timestamp: optional(finiteNumberOr),
  session_id: optional(coerceString),
  /** Why the service takes no more audio. */
  code: optional(coerceString),
})

/** A line of the recording engine's own log, which developers can read in the app. */
export interface RecordingLogEntry {
  /** Local time of day. */
  time: string
  /** What happened, such as "WEBSOCKET_OPEN". */
  type: string
  text: string
}
