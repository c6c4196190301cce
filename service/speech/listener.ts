import type { KnownSentence } from './conversations.ts'
import { wordsIn, type SpokenLanguage } from './languages.ts'
import { pause, speakingTime, wordsOf, type Word } from './transcript.ts'

/** What is heard of a sentence so far. Times are milliseconds of the recording. */
export interface Heard {
  begin: number
  end: number
  words: Word[]
  text: string
  /** As much of the translation, or "". */
  translation: string
  isWhole: boolean
}

interface ListenerOptions {
  language: SpokenLanguage
  /** The language into which it translates. */
  translateTo?: SpokenLanguage
  /** How much of the recording went by before the first sound that comes. */
  position: number
  /** What comes of the sound before this time was heard already. */
  heardUntil: number
  /** Gives the next sentence that somebody says. */
  nextSentence: () => KnownSentence
}

/** The sound is 16-bit mono at 16 kHz. */
const bytesPerMs = 32
/** How finely it listens. */
const slice = 100 * bytesPerMs
/** Below it, there is only the noise of a room. */
const loudness = 200
/** People breathe and think: until then, a voice goes on. */
const breath = 800

/**
 * Hears prepared sentences in the sound of a recording: as many words as people say in that time, as
 * long as there is any sound at all.
 */
export function openListener(options: ListenerOptions) {
  const { language, translateTo, heardUntil, nextSentence } = options
  let { position } = options
  let lastSound = -Infinity
  let current: Sentence | undefined
  /** How long somebody spoke since the current sentence began; below 0 before it begins. */
  let spoken = -pause

  function start(): Sentence {
    const begin = Math.round(position)
    const known = nextSentence()
    const script = (spokenIn: SpokenLanguage) => {
      const text = wordsIn(spokenIn, known)
      return wordsOf({ text, begin: 0, end: speakingTime(text, spokenIn) }, spokenIn)
    }
    const translation = translateTo ? script(translateTo) : []
    return { begin, script: script(language), translation, words: [] }
  }

  function* hearSlice(sound: Buffer): Generator<Heard> {
    const length = sound.length / bytesPerMs
    position += length
    if (position <= heardUntil) return
    if (isLoud(sound)) lastSound = position
    if (position - lastSound > breath) return
    spoken += length
    if (spoken < 0) return

    current ??= start()
    const { begin, script, words, translation } = current
    for (const { begin: from, end: to, ...word } of script.slice(words.length)) {
      if (to > spoken) return
      const end = Math.round(position)
      const earliest = words.at(-1)?.end ?? begin
      words.push({ ...word, begin: Math.max(earliest, end - (to - from)), end })
      const isWhole = words.length === script.length
      const share = Math.ceil((translation.length * words.length) / script.length)
      yield {
        begin,
        end,
        words: [...words],
        text: textOf(words),
        translation: textOf(translation.slice(0, share)),
        isWhole,
      }
      if (!isWhole) continue
      current = undefined
      spoken = -pause
    }
  }

  return {
    position: () => Math.round(position),
    *hear(sound: Buffer): Generator<Heard> {
      for (let at = 0; at < sound.length; at += slice) {
        yield* hearSlice(sound.subarray(at, at + slice))
      }
    },
    /** Some of the sound may not have come: the app tells how long it has recorded. */
    skipTo(time: number) {
      position = Math.max(position, time)
    },
  }
}

interface Sentence {
  begin: number
  /** All of its words, with their times since it began. */
  script: Word[]
  /** Those that are heard by now. */
  words: Word[]
  translation: Word[]
}

function isLoud(sound: Buffer) {
  for (let at = 0; at + 1 < sound.length; at += 2) {
    if (Math.abs(sound.readInt16LE(at)) > loudness) return true
  }
  return false
}

function textOf(words: Word[]) {
  return words.map(({ text, punctuation }) => text + punctuation).join('')
}
