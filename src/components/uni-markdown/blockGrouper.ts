/*
 * Splits the children of a text's root element into runs of ordinary blocks and single tables or
 * code blocks, and estimates the widths the latter need. The grouper remembers the groups and
 * views of its last update and compares them by position, so a text that grows at its end keeps
 * the view objects before the change. Each text needs its own grouper, as the memory holds just
 * one.
 */
import {
  isElement,
  isSameTree,
  unescapeHtml,
  type RichTextElement,
  type RichTextNode,
} from '@/platform/surfaces/richText'
import { richTextPlainText } from './inlineStyle'

/** A part of a text that is shown by itself: one table, one code block, or what lies between them. */
export interface MarkdownSegmentView {
  /** Its place among the segments. */
  key: number
  nodes: readonly RichTextNode[]
  /** 0 unless it is a table. */
  tableColumns: number
  /** In px, as all widths. */
  tableColumnWidths: readonly number[]
  tableWidth: number
  /** 0 unless it is a code block. */
  codeWidth: number
}

/** Cuts the trees of one text into segments. Those that stay as they were stay the same objects. */
export function markdownBlockGrouper() {
  let lastStyle: string | undefined
  let groups: RichTextNode[][] = []
  let views: readonly MarkdownSegmentView[] = []

  return {
    update([root]: readonly RichTextElement[]): readonly MarkdownSegmentView[] {
      // Each view carries a copy of the root with its style, so a changed root style leaves no old
      // group to match and all views are made anew.
      const lastGroups = root?.attrs.style === lastStyle ? groups : []
      const lastViews = views
      lastStyle = root?.attrs.style
      groups = groupBlocks(root?.children ?? [])
      views = groups.map((blocks, key) => {
        const view = lastViews[key]
        const isSame = view && isSameTree(blocks, lastGroups[key] ?? [])
        return isSame ? view : viewOf(key, blocks, root)
      })
      return views
    },
  }
}

function groupBlocks(blocks: readonly RichTextNode[]): RichTextNode[][] {
  const groups: RichTextNode[][] = []
  let plain: RichTextNode[] | undefined
  for (const block of blocks) {
    const isWide = isElement(block) && (block.name === 'table' || block.name === 'pre')
    // `plain` is the very array that was last added to `groups`, so pushing to it extends that
    // group. Two paragraphs, a table and a paragraph become groups of 2, 1 and 1.
    if (plain && !isWide) plain.push(block)
    else groups.push([block])
    plain = isWide ? undefined : groups.at(-1)
  }
  return groups
}

function viewOf(
  key: number,
  blocks: readonly RichTextNode[],
  root: RichTextElement | undefined,
): MarkdownSegmentView {
  // A table or `pre` is alone in its group, so the first block settles the kind of the whole
  // segment.
  const [block] = blocks
  const element = isElement(block) ? block : undefined
  const widths = element?.name === 'table' ? columnWidths(element) : []
  return {
    key,
    nodes: root ? [{ ...root, children: blocks }] : [],
    tableColumns: widths.length,
    tableColumnWidths: widths,
    tableWidth: widths.length ? widths.reduce((sum, width) => sum + width, 2) : 0,
    codeWidth: element?.name === 'pre' ? codeWidth(richTextPlainText([element])) : 0,
  }
}

const minColumnWidth = 60
const maxColumnWidth = 240

function columnWidths(table: RichTextElement): number[] {
  const widths: number[] = []
  for (const row of table.children.filter(isElement)) {
    for (const [column, cell] of row.children.entries()) {
      const width = widths[column] ?? minColumnWidth
      // A column is as wide as its widest cell. Once it has reached the maximum, later cells need
      // no measuring.
      widths[column] = width < maxColumnWidth ? Math.max(width, cellWidth(cell)) : width
    }
  }
  return widths
}

function cellWidth(cell: RichTextNode): number {
  let width = 25
  for (const character of richTextPlainText([cell])) {
    width += isWideCharacter(character) ? 15 : 10
    // Stops early, so a very long cell costs no more than the characters that fill the column.
    if (width >= maxColumnWidth) return maxColumnWidth
  }
  return width
}

function codeWidth(code: string): number {
  // Unescaped before counting, so that `&lt;` takes one column and not four.
  const widths = unescapeHtml(code)
    .split('\n')
    .map((line) => [...line].reduce((width, character) => width + codeColumns(character), 0))
  // The longest line decides: 9 px a column and 24 px on top, so ten narrow characters need 114.
  return 9 * Math.max(...widths) + 24
}

function codeColumns(character: string): number {
  if (character === '\t') return 4
  return isWideCharacter(character) ? 2 : 1
}

function isWideCharacter(character: string): boolean {
  // Characters up to U+00FF count as narrow, everything above as wide.
  return (character.codePointAt(0) ?? 0) > 0xff
}
