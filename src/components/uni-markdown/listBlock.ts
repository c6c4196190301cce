/*
 * Turns consecutive list lines of markdown into one div with an element for each item. `readItems`
 * first measures every marker and keeps a stack of open levels, which yields each item's depth and
 * number. Only then are nodes built, because the gap below an item depends on whether it is the
 * last and on what follows the list. Items go through the memory, so the key given there has to
 * name whatever shapes them besides their text.
 */
import type { RichTextElement, RichTextNode } from '@/platform/surfaces/richText'
import { headingLevel, isRule, listMarker, skipBlankLines } from './lineKinds'
import type { MarkdownLook } from './markdownLook'
import { escapeHtml } from './markdownText'
import { parseInline } from './parseInline'
import type { PieceMemory } from './pieceMemory'

interface ListBlockResult {
  nodes: RichTextElement
  /** The first line after the list. */
  nextIdx: number
}

interface ListMarker {
  /** The width of the blanks before it. */
  indent: number
  isOrdered: boolean
  /**
   * Where the text begins in the line, counted in characters, while `indent` counts widths: a tab
   * is one character but 4 wide.
   */
  contentStart: number
}

/**
 * A level still open while reading. The stack holds them with growing indents, and `number` is
 * that of the latest item.
 */
interface Level {
  indent: number
  isOrdered: boolean
  number: number
}

interface Item {
  /**
   * 0 for the outermost level.
   */
  depth: number
  /** 0 for a bullet. */
  number: number
  text: string
}

/** Items deeper than this would leave no room for their text. */
const maxIndents = 8

/** The list that starts at a line. */
export function buildListBlock(
  lines: readonly string[],
  start: number,
  look: MarkdownLook,
  memory: PieceMemory,
): ListBlockResult {
  const { items, nextIdx } = readItems(lines, start)
  const next = lines[skipBlankLines(lines, nextIdx)]
  const isBeforeRule = next !== undefined && isRule(next)
  // The last item gets no room when the text ends or when a rule or heading follows, as these have
  // a margin above them in the styles.
  const endGap = next === undefined || isBeforeRule || headingLevel(next) ? 0 : look.styles.blockGap
  const children = items.flatMap((item, index) => {
    const gap = index === items.length - 1 ? endGap : item.number ? 5 : 2
    // The same text needs another node when its depth, number or gap changes, so all three are
    // part of the key.
    const kind = `item ${item.depth} ${item.number} ${gap}`
    return memory.take(kind, item.text, (text) => [itemNode({ ...item, text }, gap, look)])
  })
  const style = isBeforeRule ? 'margin: 0;' : 'margin: 0 0 12px;'
  return { nodes: { name: 'div', attrs: { style }, children }, nextIdx }
}

function readItems(lines: readonly string[], start: number) {
  const items: Item[] = []
  const levels: Level[] = []
  // Moves on only past an item. Blank lines between items are skipped, but those after the last
  // one are left to the caller.
  let nextIdx = start
  while (nextIdx < lines.length) {
    const index = skipBlankLines(lines, nextIdx)
    // Past the end this is an empty line, which has no marker and ends the loop.
    const line = lines[index] ?? ''
    const marker = measureMarker(line)
    if (!marker) break
    const number = enterLevel(levels, marker)
    const text = line.slice(marker.contentStart).trimEnd()
    items.push({ depth: levels.length - 1, number: marker.isOrdered ? number : 0, text })
    nextIdx = index + 1
  }
  return { items, nextIdx }
}

function measureMarker(line: string): ListMarker | undefined {
  const match = listMarker.exec(line)
  if (!match) return undefined
  // The whole match ends where the text starts: for "  - a" it is 4 long and the indent is 2.
  const [{ length: contentStart }, blanks = '', number] = match
  let indent = 0
  for (const blank of blanks) indent += blankWidths[blank] ?? 1
  return { indent, isOrdered: number !== undefined, contentStart }
}

const blankWidths: Record<string, number> = { '\t': 4, '\u3000': 2 }

/** Leaves the levels that are deeper than the item, and gives its number in its own. */
function enterLevel(levels: Level[], { indent, isOrdered }: ListMarker): number {
  // With indents 0, 4, 2 the third item drops level 4 and then opens its own above level 0, so it
  // has depth 1 like the second.
  while ((levels.at(-1)?.indent ?? 0) > indent) levels.pop()
  const before = levels.at(-1)?.indent === indent ? levels.pop() : undefined
  // The written number doesn't count: "3. a" and "7. b" become 1 and 2. A change between bullets
  // and numbers starts again at 1.
  const number = before?.isOrdered === isOrdered ? before.number + 1 : 1
  levels.push({ indent, isOrdered, number })
  return number
}

/** A table of one row: the marker's column, then the text's. Below it, room for what follows. */
function itemNode({ depth, number, text }: Item, gap: number, look: MarkdownLook): RichTextElement {
  const marker = number ? orderedMarker(number, look) : bulletMarker(depth)
  const cells = [
    cell(`${marker.style} width: ${marker.width}px;`, [marker.node]),
    cell(look.styles.text, parseInline(escapeHtml(text), look)),
  ]
  const table: RichTextElement = {
    name: 'table',
    attrs: { style: 'width: 100%; border: none; border-collapse: collapse;' },
    children: [{ name: 'tr', attrs: {}, children: cells }],
  }
  // 20px for each level up to the eighth, so at most 160px.
  const indent = 20 * Math.min(depth, maxIndents)
  return {
    name: 'div',
    attrs: { style: `margin: 0; padding-left: ${indent}px;` },
    children: gap ? [table, spacer(gap)] : [table],
  }
}

function cell(style: string, children: readonly RichTextNode[]): RichTextElement {
  const attrs = { style: `${style} padding: 0; border: none; vertical-align: top;` }
  return { name: 'td', attrs, children }
}

function orderedMarker(number: number, { styles }: MarkdownLook) {
  // One or two digits fit into 26px; three need 6 + 27 = 33px.
  const width = Math.max(26, 6 + 9 * String(number).length)
  return { style: styles.text, width, node: { text: `${number}.` } }
}

function bulletMarker(depth: number) {
  const size = depth ? 'font-size: 22px; line-height: 26px;' : 'font-size: 6px; line-height: 23px;'
  const style = `${size} color: #000000;`
  const node = { name: 'span' as const, attrs: { style }, children: [{ text: depth ? '◦' : '●' }] }
  return { style, width: 20, node }
}

/**
 * The non-breaking space gives the paragraph a line, and font size and line height make that line
 * as high as the gap.
 */
function spacer(height: number): RichTextElement {
  const style = `margin: 0; padding: 0; font-size: ${height}px; line-height: ${height}px;`
  return { name: 'p', attrs: { style }, children: [{ text: '\u00a0' }] }
}
