/** Blanks around a text aren't sent, and don't count. */
export const lengthOf = (text: string): number => text.trim().length

/** A text that is longer already, such as a name that the assistant gave, may stay so. */
export const longestFrom = (begun: string, longest: number): number =>
  Math.max(longest, lengthOf(begun))

export const isTooLong = (text: string, longest: number): boolean => lengthOf(text) > longest
