import { foldWidth } from '@/texts'

/** The other widths of a sign: "Ａ" for "A", "ｶﾞ" for "ガ". */
const otherWidths = new Map<string, string[]>()

function addWidths(first: number, last: number, marks: readonly string[]) {
  for (let code = first; code <= last; code++) {
    for (const mark of marks) {
      const written = String.fromCharCode(code) + mark
      const sign = foldWidth(written)
      if (sign.length === 1) otherWidths.set(sign, [...(otherWidths.get(sign) ?? []), written])
    }
  }
}
addWidths(0xff01, 0xff5e, [''])
addWidths(0xff61, 0xff9f, ['', 'ﾞ', 'ﾟ'])

/**
 * Null for a blank query, which finds nothing. Blanks around a query count. An accent may be part of
 * its letter or stand behind it, as nobody sees the difference, and signs may be wide or narrow.
 */
export function literalPattern(query: string, flags: string): RegExp | null {
  if (!query.trim()) return null
  const folded = foldWidth(query)
  const spellings = new Set([folded, folded.normalize('NFC'), folded.normalize('NFD')])
  return new RegExp([...spellings].map(inEitherWidth).join('|'), flags)
}

const inEitherWidth = (text: string) =>
  Array.from(text, (sign) => {
    const others = otherWidths.get(sign)?.map(literal)
    return others ? `(?:${[literal(sign), ...others].join('|')})` : literal(sign)
  }).join('')

const literal = (text: string) => text.replace(/[\\^$.*+?()[\]{}|/-]/g, '\\$&')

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
