import { sentenceAfter } from '../speech/conversations.ts'
import type { SpokenLanguage } from '../speech/languages.ts'
import { openListener } from '../speech/listener.ts'
import type { Stretch } from '../speech/stretches.ts'
import { sentencesIn } from '../speech/transcript.ts'
import type { World } from '../world.ts'
import { keepHeard, type HeardSentence } from './heardSentences.ts'
import {
  lastBegunBefore,
  noteBegun,
  noteHeard,
  type RecordingSession,
} from './recordingSessions.ts'

interface HearingOptions {
  language: SpokenLanguage
  translateTo?: SpokenLanguage
  /** Where the phone's sound begins, in milliseconds of the recording. */
  position: number
  /** Resolves once the phone has all that was sent to it. */
  arrived: () => Promise<void>
}

/** In ms of sound. */
const noteAfter = 1000

/**
 * Listens to one connection of a recording. After a break, the phone sends once more what it has no
 * words of: its place counts, and what it has words of is passed over.
 */
export function openHearing(
  world: World,
  { id, conversation, heard = [], ...session }: RecordingSession,
  { arrived, ...options }: HearingOptions,
) {
  const { language, position } = options
  const last = lastBegunBefore(world, id, position)
  let { sentences } = last ?? session
  /** Without one that somebody begins and of which there is no word yet: the next connection hears it. */
  let sentencesWithWords = sentences
  /** The number of the one that somebody is saying. */
  let current = sentences
  /** Those that ended and aren't noted yet. */
  const ended: HeardSentence[] = []
  const heardUntil = Math.max(heard.at(-1)?.[1] ?? 0, last?.end ?? 0)
  const sentenceNumber = (index: number) => sentenceAfter(conversation, sentences + index)

  /** People go on talking while nobody hears them. */
  function miss(stretch: Stretch) {
    sentences += sentencesIn(stretch, language, sentenceNumber).length
    sentencesWithWords = sentences
  }

  miss([heardUntil, position])
  const listener = openListener({
    ...options,
    heardUntil,
    nextSentence: () => sentenceAfter(conversation, (current = sentences++)),
  })

  let begin = position
  let noted = { end: position, sentences: session.sentences }
  let isNoting = false

  /** What the phone may have no words of isn't heard yet: its connection may be dead. */
  async function note() {
    const latest = { end: listener.position(), sentences: sentencesWithWords }
    const isDue =
      latest.end - noted.end >= noteAfter ||
      latest.sentences !== noted.sentences ||
      ended.length > 0
    if (isNoting || !isDue) return
    isNoting = true
    const stretch: Stretch = [begin, latest.end]
    const arriving = ended.splice(0)
    try {
      await arrived()
      keepHeard(world, id, arriving)
      noteHeard(world, id, stretch, latest.sentences)
      noted = latest
    } finally {
      isNoting = false
    }
    // The sound may have stopped meanwhile.
    await note()
  }

  return {
    *hear(sound: Buffer) {
      for (const heard of listener.hear(sound)) {
        const { begin: start, end, words, isWhole } = heard
        sentencesWithWords = sentences
        if (words.length === 1) noteBegun(world, id, { end, sentences })
        if (isWhole) ended.push({ begin: start, end, language, number: current })
        yield heard
      }
      // A disk that refuses a note has refused the words, too.
      note().catch(() => {})
    },
    /** Some of the sound may not have come: the phone tells where the next begins. */
    goOnAt(time: number) {
      const end = listener.position()
      listener.skipTo(time)
      begin = listener.position()
      miss([end, begin])
    },
  }
}
