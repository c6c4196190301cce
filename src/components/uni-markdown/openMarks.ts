import { fenceMark, isTableStart } from './lineKinds'

/** What may begin a heading, a list, a quote, a rule or code, as long as nothing follows it. */
const lineStart = /^[ \t\u3000]*(?:#+|\d{1,3}\.?|[-*_>`~]+) ?$/

const pairs = /(\*\*|~~|`|\*)(.+?)(\1)|(\[)([^[\]]*)(\]\([^()]*\))/g

/**
 * The start of a text, as it looks once the rest is there: what its line closes later is closed
 * already, half a mark is left out, and a table has its header from the first moment. Otherwise
 * marks would show up for a moment, and move the text when they vanish.
 */
export function withoutOpenMarks(text: string, end: number): string {
  const start = text.lastIndexOf('\n', end - 1) + 1
  const line = lineAt(text, start)
  const shown = line.slice(0, end - start)
  const finished = finishLine(
    line,
    shown,
    lineBefore(text, start),
    lineAt(text, start + line.length + 1),
  )
  if (!shown || finished === shown || isInCode(text.slice(0, start))) return text.slice(0, end)
  return text.slice(0, start) + finished
}

function finishLine(line: string, shown: string, before: string, next: string): string {
  if (isTableStart(line, next)) return `${line}\n${next}`
  if (isTableStart(before, line)) return line
  if (shown !== line && lineStart.test(shown)) return ''
  return closePairs(line, shown.length)
}

function lineAt(text: string, start: number): string {
  const end = text.indexOf('\n', start)
  return text.slice(start, end < 0 ? text.length : end)
}

function lineBefore(text: string, start: number): string {
  return start ? lineAt(text, text.lastIndexOf('\n', start - 2) + 1) : ''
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

function closePairs(line: string, end: number): string {
  for (const match of line.matchAll(pairs)) {
    const { 0: pair, index } = match
    if (index >= end) break
    if (index + pair.length <= end) continue
    const [opening = '', content = '', closing = ''] = match[1] ? match.slice(1) : match.slice(4)
    const shown = end - index - opening.length
    const inner = shown > 0 ? opening + closePairs(content, shown) + closing : ''
    return line.slice(0, index) + inner
  }
  return line.slice(0, end)
}
