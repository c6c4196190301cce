import { wholeCharacters } from '@/common/textLength'

/** Where the next piece of a text ends that is shown up to a position: faster while much is hidden. */
export function nextRevealEnd(text: string, shown: number): number {
  let end = shown
  for (let left = text.length - shown > 300 ? 25 : 10; left && end < text.length; left--) {
    end += (text.codePointAt(end) ?? 0) > 0xffff ? 2 : 1
  }
  return extendPastCitation(text, end)
}

/** Where a text is cut to show about as much of it as of the one that it replaces. */
export function replacedRevealEnd(text: string, shown: number): number {
  return extendPastCitation(text, wholeCharacters(text, Math.min(shown, text.length)))
}

/** The position, or the end of the citation link that it would split. */
export function extendPastCitation(text: string, cut: number): number {
  const lineStart = text.lastIndexOf('\n', cut - 1) + 1
  const lineEnd = text.indexOf('\n', cut)
  const line = text.slice(lineStart, lineEnd < 0 ? text.length : lineEnd)
  for (const { 0: target, index } of line.matchAll(/\]\(#agent-cite-c\d+\)/g)) {
    const end = lineStart + index + target.length
    if (end <= cut) continue
    // From its end a link is found quickly, however many brackets are open before it.
    const label = line.slice(line.lastIndexOf(']', index - 1) + 1, index)
    const start = lineStart + index - label.length + label.indexOf('[')
    return label.includes('[') && start < cut ? end : cut
  }
  return cut
}
