/** What a line of markdown begins, judged by itself or together with the next one. */

/** Whether its first character shows already that a line begins nothing. Most lines are so. */
export function isPlain(line: string): boolean {
  return /^\s*[^-\s#*_`~>|\d]/.test(line)
}

/** 0 for a line that is no heading. */
export function headingLevel(line: string): number {
  return /^#{1,6}(?= )/.exec(line.trim())?.[0].length ?? 0
}

export function isRule(line: string): boolean {
  return /^(?:-{3,}|\*{3,}|_{3,})$/.test(line.trim())
}

/** The mark that opens or closes a code block, "" on other lines. */
export function fenceMark(line: string): string {
  return /^(?:```|~~~)/.exec(line.trimStart())?.[0] ?? ''
}

/** The blanks, the mark and one blank behind it; the number of an ordered item stands alone, too. */
export const listMarker = /^([ \t\u3000]*)(?:[-*](?: |$)|(0*[1-9]\d*)\.(?:[ \u3000]|$))/

export function isListItem(line: string): boolean {
  return listMarker.test(line)
}

export function isQuote(line: string): boolean {
  return /^[ \t\u3000]*>/.test(line)
}

export function isBlank(line: string): boolean {
  return !line.trim()
}

/** The first line from here on that isn't blank; the number of lines when there is none. */
export function skipBlankLines(lines: readonly string[], start: number): number {
  let index = start
  while (index < lines.length && isBlank(lines[index] ?? '')) index++
  return index
}

export function isTableRow(line: string | undefined): line is string {
  return line?.trimStart().startsWith('|') === true
}

/** A table starts with its header and a row of dashes for just as many columns. */
export function isTableStart(line: string, next: string | undefined): boolean {
  if (!isTableRow(line) || !isTableRow(next)) return false
  const dashes = cellsOf(next)
  if (!dashes.length || !dashes.every(isDashes)) return false
  const header = cellsOf(line)
  return header.length === dashes.length && header.some(Boolean)
}

function isDashes(cell: string): boolean {
  return /^[-: ]*$/.test(cell) && cell.split('-').length > 3
}

export function cellsOf(row: string): string[] {
  const cells = row
    .trim()
    .replace(/^\|/, '')
    .split('|')
    .map((cell) => cell.trim())
  if (!cells.at(-1)) cells.pop()
  return cells
}
