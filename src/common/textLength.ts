/** Blanks around a text aren't sent, and don't count. */
export const isTooLong = (text: string, longest: number): boolean => text.trim().length > longest
