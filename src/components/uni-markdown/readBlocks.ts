/*
 * Cuts a markdown text into blocks line by line and gives each its nodes, which come from the
 * memory when the same text was read before. `readBlocks` walks over the lines, `readBlock` builds
 * one block, and `blockAt` decides its kind and where it ends. Reading never looks back before
 * `position`, so a block has to begin there.
 */
import type { RichTextNode } from '@/platform/surfaces/richText'
import {
  codeNode,
  firstHeadingNode,
  headingNode,
  paragraphNode,
  quoteNode,
  ruleNode,
  tableNode,
  type BlockBuilder,
} from './blockNodes'
import {
  fenceMark,
  headingLevel,
  isBlank,
  isListItem,
  isPlain,
  isQuote,
  isRule,
  isTableRow,
  isTableStart,
} from './lineKinds'
import { buildListBlock } from './listBlock'
import type { MarkdownLook } from './markdownLook'
import type { PieceMemory } from './pieceMemory'

/**
 * `start` counts from the beginning of the whole text, also when reading began further in.
 */
export interface MarkdownBlock {
  nodes: readonly RichTextNode[]
  /** What the memory knows the block by; "" for a list, whose end depends on what follows. */
  source: string
  /** Where it begins in the text. */
  start: number
}

/** The blocks of a text from a position on, where one begins. */
export function readBlocks(
  text: string,
  position: number,
  look: MarkdownLook,
  memory: PieceMemory,
): MarkdownBlock[] {
  const lines = text.slice(position).split('\n')
  const blocks: MarkdownBlock[] = []
  let start = position
  let index = 0
  while (index < lines.length) {
    let end = index + 1
    if (!isBlank(lines[index] ?? '')) {
      // Blank lines before it don't count, so a heading behind them is still the first.
      const isFirst = position === 0 && !blocks.length
      const block = readBlock(lines, index, isFirst, look, memory)
      blocks.push({ ...block, start })
      end = block.end
    }
    // Each line counts with its line break: in "One\n\nTwo" the second block starts at 4 + 1 = 5.
    for (; index < end; index++) start += (lines[index]?.length ?? 0) + 1
  }
  return blocks
}

function readBlock(
  lines: readonly string[],
  index: number,
  isFirst: boolean,
  look: MarkdownLook,
  memory: PieceMemory,
) {
  if (isListItem(lines[index] ?? '')) {
    // `nextIdx` has to lie behind `index`, or `readBlocks` would never move on.
    const { nodes, nextIdx } = buildListBlock(lines, index, look, memory)
    return { nodes: [nodes], source: '', end: nextIdx }
  }
  const { build, end } = blockAt(lines, index, isFirst)
  // Keeps the first heading apart from a later one with the same text, as they have different
  // builders. `source` below must have the form of the memory's own keys, or `turn` would store
  // nodes that `take` never finds.
  const kind = isFirst ? 'first' : 'block'
  const text = lines.slice(index, end).join('\n')
  const nodes = memory.take(kind, text, (copy) => [build(copy, look, memory)])
  return { nodes, source: `${kind}:${text}`, end }
}

function blockAt(
  lines: readonly string[],
  index: number,
  isFirst: boolean,
): { build: BlockBuilder; end: number } {
  const line = lines[index] ?? ''
  const next = index + 1
  if (headingLevel(line)) return { build: isFirst ? firstHeadingNode : headingNode, end: next }
  if (isRule(line)) return { build: ruleNode, end: next }
  if (fenceMark(line)) return { build: codeNode, end: endOfCode(lines, index) }
  if (isQuote(line)) return { build: quoteNode, end: endOfRun(lines, next, isQuote) }
  if (isTableStart(line, lines[next])) {
    return { build: tableNode, end: endOfRun(lines, next, isTableRow) }
  }
  // The first line belongs to the paragraph unchecked, so a block has at least one line.
  return { build: paragraphNode, end: endOfRun(lines, next, continuesParagraph) }
}

function endOfRun(
  lines: readonly string[],
  start: number,
  belongs: (line: string, next: string | undefined) => boolean,
): number {
  let end = start
  while (end < lines.length && belongs(lines[end] ?? '', lines[end + 1])) end++
  return end
}

/** Code without a closing line goes on to the end of the text. */
function endOfCode(lines: readonly string[], start: number): number {
  const mark = fenceMark(lines[start] ?? '')
  const end = endOfRun(lines, start + 1, (line) => fenceMark(line) !== mark)
  // Steps over the closing line; without one `end` is already the number of lines, and one more
  // would be too far.
  return Math.min(end + 1, lines.length)
}

function continuesParagraph(line: string, next: string | undefined): boolean {
  return isPlain(line) || !(beginsBlock(line) || isTableStart(line, next))
}

function beginsBlock(line: string): boolean {
  return (
    isBlank(line) ||
    headingLevel(line) > 0 ||
    isListItem(line) ||
    isQuote(line) ||
    isRule(line) ||
    fenceMark(line) !== ''
  )
}
