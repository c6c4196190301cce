/** Blanks around a text aren't sent, and don't count. */
export const lengthOf = (text: string): number => text.trim().length

/** A text that is longer already, such as a name that the assistant gave, may stay so. */
export const longestFrom = (begun: string, longest: number): number =>
  Math.max(longest, lengthOf(begun))

export const isTooLong = (text: string, longest: number): boolean => lengthOf(text) > longest

/** At most so many code units, and never half a character. */
export function cutText(text: string, length: number): string {
  return text.slice(0, wholeCharacters(text, Math.min(length, text.length)))
}

/** The position, or the one before it where it would split a character. */
export function wholeCharacters(text: string, position: number): number {
  const before = text.charCodeAt(position - 1)
  return before >= 0xd800 && before <= 0xdbff ? position - 1 : position
}
