import { fenceMark, isBlank, isTableRow, isTableStart } from './lineKinds'

/** What may begin a heading, a list, a quote, a rule or code, as long as nothing follows it. */
const blockMark = /^[ \t\u3000]*(?:#+|\d+\.?|[-*_>`~]+) ?$/

/** A link that isn't whole yet, from its bracket on. After a longer text the bracket is just one. */
const openLink = /^\[[^\]]{0,40}(?:\](?:\([^)]*)?)?$/

/** What may be half a mark, or half a line break. */
const halfMark = /(?:[*~`\\]{1,3}|<(?:br? ?\/?)?)$/i

/** A mark and its text, up to the next such mark or the end of the line. */
const markedText = /(\*\*|~~|`|\*)(?=\S)(.*?)(\1|$)/g

/**
 * A text that goes on, as it will most likely look then: what its last line opened is closed, and
 * what the next letters decide is left out. Otherwise marks would show up for a moment, and move
 * the text when they vanish.
 */
export function withoutOpenMarks(text: string): string {
  const start = startOfLine(text, text.length)
  const before = text.slice(0, start)
  const line = text.slice(start)
  if (isInCode(before)) return isBlank(line) || blockMark.test(line) ? before : text

  const table = openTableStart(text, start)
  if (table !== undefined) return text.slice(0, table)

  const link = line.lastIndexOf('[')
  const isLinkOpen = link >= 0 && openLink.test(line.slice(link))
  const decided = (isLinkOpen ? line.slice(0, link) : line).replace(halfMark, '')
  return blockMark.test(decided) ? before : before + decided + closingMarks(decided)
}

function startOfLine(text: string, end: number): number {
  return end > 0 ? text.lastIndexOf('\n', end - 1) + 1 : 0
}

function isInCode(text: string): boolean {
  let open = ''
  for (const [fence] of text.matchAll(/^[ \t\u3000]*(?:```|~~~)/gm)) {
    const mark = fenceMark(fence)
    if (open === mark) open = ''
    else open ||= mark
  }
  return open !== ''
}

/** Where the header is that still lacks its row of dashes. */
function openTableStart(text: string, start: number): number | undefined {
  const line = text.slice(start)
  const headerStart = startOfLine(text, start - 1)
  const header = text.slice(headerStart, start)
  if (!isTableRow(header)) return isTableRow(line) ? start : undefined
  const above = text.slice(startOfLine(text, headerStart - 1), headerStart)
  const isOpen = /^[\s|:-]*$/.test(line) && !isTableStart(header, line) && !isTableRow(above)
  return isOpen ? headerStart : undefined
}

function closingMarks(line: string): string {
  for (const [, mark = '', content = '', end] of line.matchAll(markedText)) {
    if (end) continue
    const inner = mark === '`' ? '' : closingMarks(content)
    // Stars side by side would be read as one mark.
    return inner ? `${inner}\u200b${mark}` : mark
  }
  return ''
}
