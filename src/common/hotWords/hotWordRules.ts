export const mostLexicons = 10
export const mostWords = { personal: 100, team: 300 }
export const longestWord = 20

/** The words of a text as people write lists; a word may hold blanks. */
export function splitHotWords(text: string): string[] {
  return text.split(/[,;，、\n\r]/).flatMap((word) => word.trim() || [])
}

/** A Chinese character counts as two. */
export function hotWordLength(word: string): number {
  return word.length + (word.match(/[\u4e00-\u9fff]/g)?.length ?? 0)
}
