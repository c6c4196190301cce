import { spaceIdentity } from '@/store/spaceIdentity'
import { confirmOverwrite } from '../confirmOverwrite'
import { lookUp, notSent } from '../lookup'
import type { ApiResponse } from '../request'
import { asDeletion, sendInSpace } from '../team/spaceWork'
import {
  createLexicon,
  deleteLexicon,
  listLexicons,
  readLexicons,
  setDefaultLexicon,
  updateLexicon,
  type HotWordScope,
  type Lexicon,
  type LexiconText,
} from './hotWordsApi'

/** A space has few of them: one answer holds them all. */
export const fetchLexicons = (scope: HotWordScope) => listLexicons(1, 100, scope)

const look = (scope: HotWordScope, read: (lexicons: Lexicon[]) => unknown) =>
  lookUp(
    () => fetchLexicons(scope),
    (data) => read(readLexicons(data)),
  )

const isText = ({ title, word }: Lexicon, text: LexiconText) =>
  title === text.title && word === text.words

/** `known` are those that were there before. The answer's data holds the new one as `item`. */
export function sendNewLexicon(
  text: LexiconText,
  known: readonly Lexicon[],
  scope: HotWordScope,
): Promise<ApiResponse | null> {
  const knownIds = known.map(({ id }) => id)
  return sendInSpace('edit', () => createLexicon(text, scope), {
    name: `lexicon:new:${text.title}:${text.words}`,
    isNew: true,
    find: look(scope, (lexicons) => {
      const item = lexicons.find((one) => !knownIds.includes(one.id) && isText(one, text))
      return item && { item }
    }),
  })
}

/** `begun` is the lexicon that the user began with: others may have changed it since. */
export function sendLexiconChange(
  begun: Lexicon,
  text: LexiconText,
  scope: HotWordScope,
): Promise<ApiResponse | null> {
  const { id } = begun
  /** What the user left alone stays as it is by now. */
  const withChange = (now: Lexicon): Lexicon => ({
    ...now,
    ...(text.title !== begun.title && { title: text.title }),
    ...(text.words !== begun.word && { word: text.words }),
  })
  return sendInSpace('edit', () => changeLexicon(begun, withChange, scope), {
    name: `lexicon:${id}`,
    find: look(scope, (lexicons) =>
      lexicons.some((one) => one.id === id && !differences(one, withChange(one)).length),
    ),
  })
}

/** What somebody else wrote meanwhile goes only when the user says so: null when it stays. */
async function changeLexicon(
  begun: Lexicon,
  withChange: (now: Lexicon) => Lexicon,
  scope: HotWordScope,
): Promise<ApiResponse | null> {
  const owner = spaceIdentity()
  for (let seen = begun; ;) {
    const answer = await fetchLexicons(scope)
    if (owner !== spaceIdentity()) return null
    if (answer.code !== 200) return notSent(answer)
    const now = readLexicons(answer.data).find(({ id }) => id === begun.id) ?? seen
    const next = withChange(now)
    const lost = differences(now, next).filter((text) => differences(now, seen).includes(text))
    if (!lost.length) return updateLexicon(begun.id, { title: next.title, words: next.word }, scope)
    if (!(await confirmOverwrite(lost.join('\n'))) || owner !== spaceIdentity()) return null
    seen = now
  }
}

/** The texts of one lexicon that the other one hasn't. */
const differences = (one: Lexicon, other: Lexicon) => [
  ...(one.title === other.title ? [] : [one.title]),
  ...(one.word === other.word ? [] : [one.word]),
]

export function sendLexiconDeletion(id: number, scope: HotWordScope) {
  return sendInSpace('edit', () => asDeletion(deleteLexicon(id, scope)), {
    name: `lexicon:${id}`,
    find: look(scope, (lexicons) => lexicons.every((one) => one.id !== id)),
  })
}

/** New recordings of the space then use it. */
export function sendDefaultLexicon(id: number, scope: HotWordScope) {
  return sendInSpace('edit', () => setDefaultLexicon(id, scope), {
    name: 'lexicon:default',
    find: look(scope, (lexicons) => lexicons.some((one) => one.id === id && one.is_default)),
  })
}
