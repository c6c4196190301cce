/**
 * Null for a blank query, which finds nothing. Blanks around a query count. An accent may be part of
 * its letter or stand behind it: nobody sees the difference.
 */
export function literalPattern(query: string, flags: string): RegExp | null {
  if (!query.trim()) return null
  const spellings = new Set([query, query.normalize('NFC'), query.normalize('NFD')])
  const literals = [...spellings].map((text) => text.replace(/[\\^$.*+?()[\]{}|/-]/g, '\\$&'))
  return new RegExp(literals.join('|'), flags)
}

/** Replaces the first place that begins at or behind `from`, and says where the new text ends. */
export function replaceNext(text: string, search: string, replacement: string, from: number) {
  const pattern = literalPattern(search, 'gi')
  if (pattern) pattern.lastIndex = from
  const hit = pattern?.exec(text)
  if (!hit) return null
  const before = text.slice(0, hit.index) + replacement
  return { text: before + text.slice(hit.index + hit[0].length), end: before.length }
}

/** In whichever case the text has it: the first place, or all of them. */
export function replaceLiteral(text: string, search: string, replacement: string, all: boolean) {
  const pattern = literalPattern(search, all ? 'gi' : 'i')
  return pattern ? text.replace(pattern, () => replacement) : text
}
