import type { Sentence } from './transcript.ts'

/** What one person says until another one speaks. */
interface Turn {
  /** By name. */
  speaker: string
  begin: number
  text: string
  /** The same in another language, or "". */
  translation: string
}

/** In characters. Nobody wants to read a lecture as one paragraph. */
const longestTurn = 400

export function turnsOf(
  sentences: Sentence[],
  nameOf: (speaker: number) => string,
  translate: (sentence: Sentence) => string = () => '',
): Turn[] {
  const turns: Turn[] = []
  for (const sentence of sentences) {
    const { begin, text } = sentence
    const speaker = nameOf(sentence.speaker)
    const turn = turns.at(-1)
    if (turn?.speaker !== speaker || turn.text.length > longestTurn) {
      turns.push({ speaker, begin, text, translation: translate(sentence) })
      continue
    }
    turn.text = joined(turn.text, text)
    turn.translation = joined(turn.translation, translate(sentence))
  }
  return turns
}

/** Chinese and Japanese sentences stand side by side without a blank. */
function joined(one: string, other: string) {
  return one && other && /[\x21-\x7e\p{Script=Hangul}]$/u.test(one)
    ? `${one} ${other}`
    : one + other
}
