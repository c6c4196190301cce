import { table, type World } from '../world.ts'
import { newNumber } from './records.ts'
import { onSpaceEnd } from './spaces.ts'

/** Words that the speech recognition should know, such as names. */
export interface Lexicon {
  /** A number, which the app reads as one. */
  id: string
  space: string
  title: string
  words: string[]
  /** Every new recording of the space uses this one. */
  isDefault: boolean
}

export const lexicons = table<Lexicon>('lexicons')

export function lexiconsOf(world: World, space: string) {
  return lexicons(world)
    .all()
    .filter((lexicon) => lexicon.space === space)
}

export function findLexicon(world: World, space: string, id: string) {
  const lexicon = lexicons(world).get(id)
  return lexicon?.space === space ? lexicon : undefined
}

export function newLexicon(world: World, given: Pick<Lexicon, 'space' | 'title' | 'words'>) {
  const lexicon = { ...given, id: String(newNumber()), isDefault: false }
  lexicons(world).put(lexicon)
  return lexicon
}

/** 0 when there is none. */
export function defaultLexiconId(world: World, space: string) {
  return Number(lexiconsOf(world, space).find(({ isDefault }) => isDefault)?.id ?? 0)
}

onSpaceEnd((world, space) => lexicons(world).removeWhere((lexicon) => lexicon.space === space))
