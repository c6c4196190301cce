import { sentenceAfter } from '../speech/conversations.ts'
import { wordsIn, type SpokenLanguage } from '../speech/languages.ts'
import { table, type World } from '../world.ts'
import { onAccountEnd } from './accounts.ts'
import { conversationIn } from './recordingSessions.ts'
import { onSpaceEnd } from './spaces.ts'

/** A whole sentence of a recording that runs, as the phone has it. */
export interface HeardSentence {
  /** In milliseconds of the recording. */
  begin: number
  end: number
  language: SpokenLanguage
  /** Which one of the session's conversation it is: its words follow from that. */
  number: number
}

interface Row extends HeardSentence {
  id: string
  session: string
}

const heardSentences = table<Row>('heardSentences')

export function keepHeard(world: World, session: string, sentences: HeardSentence[]) {
  for (const sentence of sentences) {
    heardSentences(world).put({ ...sentence, id: `${session}/${sentence.number}`, session })
  }
}

/** What was said so far, in the order of time. */
export function heardSoFar(world: World, session: string) {
  const conversation = conversationIn(world, session) ?? ''
  return heardSentences(world)
    .all()
    .filter((sentence) => sentence.session === session)
    .toSorted((one, other) => one.begin - other.begin)
    .map(({ begin, end, language, number }) => {
      const known = sentenceAfter(conversation, number)
      return { begin, end, language, number, known, text: wordsIn(language, known) }
    })
}

/** From then on, the record tells what was said. */
export function forgetHeard(world: World, session: string) {
  heardSentences(world).removeWhere((sentence) => sentence.session === session)
}

/** Those of the sessions that are gone. */
function tidyUp(world: World) {
  heardSentences(world).removeWhere(({ session }) => conversationIn(world, session) === undefined)
}

onAccountEnd(tidyUp)

onSpaceEnd(tidyUp)
