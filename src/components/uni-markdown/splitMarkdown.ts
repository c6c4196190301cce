import { wholeCharacters } from '@/common/textLength'
import { fenceMark, isBlank, isTableStart } from './lineKinds'
import { maxLength, normalizeLineBreaks } from './markdownText'

/**
 * A text in pieces that a view shows whole, cut between blocks. Only a block that is too long by
 * itself is cut inside: its pieces repeat the head of a table and the marks around code.
 */
export function splitMarkdown(markdown: string, longest = maxLength): string[] {
  const text = normalizeLineBreaks(markdown)
  if (text.length <= longest) return [text]
  const pieces: string[] = []
  let piece = ''
  for (const block of blocksOf(text).flatMap((long) => cutBlock(long, longest))) {
    if (piece && piece.length + block.length > longest) {
      pieces.push(piece)
      piece = ''
    }
    piece += block
  }
  return [...pieces, piece].filter((one) => !isBlank(one))
}

/** Each ends with the blank lines behind it. */
function blocksOf(text: string): string[] {
  const blocks: string[] = []
  let lines: string[] = []
  let fence = ''
  let isEnding = false
  for (const line of text.split(/(?<=\n)/)) {
    if (isEnding && !isBlank(line)) {
      blocks.push(lines.join(''))
      lines = []
    }
    lines.push(line)
    const mark = fenceMark(line)
    if (!fence) fence = mark
    else if (mark === fence) fence = ''
    isEnding = !fence && isBlank(line)
  }
  return [...blocks, lines.join('')]
}

function cutBlock(block: string, longest: number): string[] {
  if (block.length <= longest) return [block]
  const [first = '', second = ''] = block.split(/(?<=\n)/, 2)
  const fence = fenceMark(first)
  const isTable = isTableStart(first, second)
  const head = fence ? first : isTable ? first + second : ''
  const tail = fence ? `\n${fence}\n` : ''
  const room = longest - head.length - tail.length
  // Heads that leave no room are text like any other.
  if (room < longest / 2) return cutLines(block, longest)
  const rest = fence
    ? block.slice(head.length).replace(/\n[`~]{3,}\s*$/, '')
    : block.slice(head.length)
  return cutLines(rest, room).map((piece) => head + piece + tail)
}

/** Behind the last line that fits, or inside it when it is the only one. */
function cutLines(text: string, longest: number): string[] {
  const pieces: string[] = []
  let start = 0
  while (text.length - start > longest) {
    const lineEnd = text.lastIndexOf('\n', start + longest - 1) + 1
    const end = lineEnd > start ? lineEnd : wholeCharacters(text, start + longest)
    pieces.push(text.slice(start, end))
    start = end
  }
  return [...pieces, text.slice(start)]
}
