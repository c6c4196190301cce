import { setImmediate } from 'node:timers/promises'
import { chapter, toDo, type Passage } from './passages.ts'
import { stemOf, wordsIn } from './words.ts'

export interface Hit {
  passage: Passage
  /** Those of the question's words that it has. */
  words: string[]
  /** Its place among all passages. */
  place: number
}

export interface Findings {
  /** How many passages there were, and how many had any of the words. */
  looked: number
  found: number
  /** How many had each word. */
  frequency: Map<string, number>
  /** By the words that they have: the first ones, each text once. */
  hits: Map<string, Hit[]>
}

/** No answer shows more that have a word. Who asks for to-dos or chapters wants all of them. */
const mostShown = 12

/** Looks for words, sentence by sentence. */
export async function search(
  passages: AsyncIterable<Passage> | Iterable<Passage>,
  wanted: ReadonlySet<string>,
  isExact: boolean,
): Promise<Findings> {
  const form = isExact ? (word: string) => word : stemOf
  const forms = new Map([...wanted].map((word) => [form(word), word]))
  const findings: Findings = { looked: 0, found: 0, frequency: new Map(), hits: new Map() }
  for await (const passage of passages) {
    // Whoever corrects a sentence can make it very long: others have their turn after each.
    await setImmediate()
    findings.looked++
    const { text, language, name = '' } = passage
    // Chapters are for those who ask for them: what was said in them is found by itself.
    if (name === chapter && !wanted.has(chapter)) continue
    const known = [name, ...wordsIn(text, language)].map((word) => forms.get(form(word)))
    const words = [...new Set(known)].filter((word) => word !== undefined)
    if (words.length > 0) note(findings, { passage, words, place: findings.looked })
  }
  return findings
}

function note(findings: Findings, hit: Hit) {
  const { frequency, hits } = findings
  findings.found++
  for (const word of hit.words) frequency.set(word, (frequency.get(word) ?? 0) + 1)
  const key = hit.words.toSorted().join(' ')
  const alike = hits.get(key) ?? []
  hits.set(key, alike)
  // Much of what was said stands once more in to-dos and mind maps.
  const isNew = alike.every(({ passage }) => passage.text !== hit.passage.text)
  const isNamed = hit.words.includes(toDo) || hit.words.includes(chapter)
  if (isNew && (isNamed || alike.length < mostShown)) alike.push(hit)
}

export function allOf({ hits }: Findings): Hit[] {
  return [...hits.values()].flat().toSorted((one, other) => one.place - other.place)
}

/**
 * The best ones in the order in which they were found. Rare words tell more than those that stand
 * everywhere.
 */
export function bestOf({ looked, frequency, hits }: Findings, most: number): Hit[] {
  const weight = (word: string) => Math.log(1 + looked / (frequency.get(word) ?? 1))
  const score = ({ words }: Hit) => words.reduce((sum, word) => sum + weight(word), 0)
  const rated = [...hits.values()]
    .flat()
    .map((hit) => ({ hit, score: score(hit) }))
    .toSorted((one, other) => other.score - one.score || one.hit.place - other.hit.place)
  const enough = (rated[0]?.score ?? 0) / 2
  return rated
    .filter((one) => one.score >= enough)
    .slice(0, Math.min(most, mostShown))
    .map(({ hit }) => hit)
    .toSorted((one, other) => one.place - other.place)
}
