/** Null for a blank query, which finds nothing. Blanks around a query count. */
export function literalPattern(query: string, flags: string): RegExp | null {
  return query.trim() ? new RegExp(query.replace(/[\\^$.*+?()[\]{}|/-]/g, '\\$&'), flags) : null
}

/** In whichever case the text has it: the first place, or all of them. */
export function replaceLiteral(text: string, search: string, replacement: string, all: boolean) {
  const pattern = literalPattern(search, all ? 'gi' : 'i')
  return pattern ? text.replace(pattern, () => replacement) : text
}
