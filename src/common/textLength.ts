/** Blanks around a text aren't sent, and don't count. */
export const lengthOf = (text: string): number => text.trim().length

export const isTooLong = (text: string, longest: number): boolean => lengthOf(text) > longest
