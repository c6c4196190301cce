/*
 * Flattens a tree of styled rich text into a flat list of paragraphs with lengths in px. Blocks
 * are walked in document order, with style and indent handed down, and each one either adds a
 * paragraph, passes its children on or widens the gap after the previous list item. Some shapes
 * the parser draws, such as rules and list items, are recognised by their CSS, so a change to
 * those styles must be matched here. Badges are grouped last, once all runs exist.
 */
import { isElement, type RichTextElement, type RichTextNode } from '@/platform/surfaces/richText'
import { groupSuffix } from './inlineGroup'
import { inlineRuns, type InlineRun, type LinkLooks } from './inlineRuns'
import {
  defaultInlineStyle,
  parseStyleDeclarations,
  resolveInlineStyle,
  resolveLineHeight,
  richTextPlainText,
  styleNumber,
  type InlineStyle,
  type StyleDeclarations,
} from './inlineStyle'
import type { LinkTexts } from './markdownLook'

/** A text as the phone's own text view takes it: paragraphs made of runs. */
export interface InlineDocument {
  paragraphs: InlineParagraph[]
  /** Whether the user may select the text. */
  selectable: boolean
}

/** All lengths in px. */
export interface InlineParagraph {
  runs: InlineRun[]
  lineHeight: number
  before: number
  after: number
  /**
   * Counted from the left edge of the text, with the indents of all enclosing blocks included.
   */
  indent: number
  quote: boolean
  rule: boolean
  codeBlock?: true
  /** Of a rule, or of the line beside a quote. */
  borderColor?: string
  borderWidth?: number
  list?: {
    markerWidth: number
    markerInset: number
    markerLineHeight: number
    bodyFontSize: number
  }
}

/** What a block inherits. */
interface Surroundings {
  style: InlineStyle
  indent: number
  /** The marker of a list item. */
  prefix?: string
}

export function buildInlineDocument(
  nodes: readonly RichTextNode[],
  linkStyles: LinkTexts,
  linkLabels: LinkTexts,
  selectable: boolean,
): InlineDocument {
  const looks = { linkStyles, linkLabels }
  const paragraphs: InlineParagraph[] = []

  function addBlocks(blocks: readonly RichTextNode[], around: Surroundings) {
    for (const block of blocks) addBlock(block, around)
  }

  function addBlock(block: RichTextNode, around: Surroundings) {
    const node = isElement(block) ? block : textBlock(block)
    const style = resolveInlineStyle(around.style, node)
    const declarations = parseStyleDeclarations(node.attrs.style)
    // Taken before this block adds anything, so it is the paragraph just before it.
    const last = paragraphs.at(-1)
    if (isList(node)) {
      for (const [index, item] of node.children.entries()) {
        // Numbers follow the position in the list, from 1; a start value on the list is not read.
        const prefix = node.name === 'ol' ? `${index + 1}. ` : '• '
        addBlock(item, { style, indent: around.indent + 20, prefix })
      }
    } else if (isRuleLine(node, declarations)) {
      // Goes round once more as an `hr`, which no longer matches the rule test and ends in the
      // last branch. Dropping the prefix and children leaves a paragraph holding only the rule.
      addBlock({ ...node, name: 'hr', children: [] }, { ...around, prefix: '' })
    } else if (node.name === 'div') {
      // A `div` makes no paragraph of its own; just its left padding and its inherited style reach
      // the children.
      const indent = around.indent + styleNumber(declarations.get('padding-left'))
      addBlocks(node.children, { style, indent })
    } else if (isListItem(node, declarations)) {
      paragraphs.push(listParagraph(node, style, around.indent, looks))
    } else if (last?.list && isSpacer(node, style, declarations)) {
      // The empty line becomes room after the item and not a paragraph. This applies only right
      // after a list item; elsewhere such a line is treated like other blocks.
      last.after += resolveLineHeight(declarations.get('line-height'), style.fontSize)
    } else {
      const runs = paragraphRuns(node, style, around.prefix, looks)
      // A block without runs, such as an empty paragraph, is left out together with its margins.
      if (runs.length) paragraphs.push(paragraphOf(node, runs, style, around.indent))
      // Lists inside a block were kept out of its runs and follow here as paragraphs of their own,
      // each level 20 px further in.
      addBlocks(node.children.filter(isList), { style, indent: around.indent })
    }
  }

  addBlocks(nodes, { style: defaultInlineStyle, indent: 0 })
  for (const { runs } of paragraphs) groupBadges(runs)
  return { paragraphs, selectable }
}

/** A tap on a badge names all badges of its paragraph. */
function groupBadges(runs: readonly InlineRun[]) {
  const badges = runs.filter(({ badge }) => badge)
  const suffix = groupSuffix(badges.map(({ href }) => href))
  // Changes the runs in place, so this must happen once per paragraph: a second pass would append
  // another suffix.
  for (const badge of badges) badge.href += suffix
}

function textBlock(text: RichTextNode): RichTextElement {
  // Loose text between blocks gets a bare `span`, so that it can be handled like any element.
  return { name: 'span', attrs: {}, children: [text] }
}

function isList(node: RichTextNode): boolean {
  return isElement(node) && (node.name === 'ul' || node.name === 'ol')
}

/** The markdown parser draws a rule as a line above an empty block. */
function isRuleLine({ name }: RichTextElement, declarations: StyleDeclarations): boolean {
  return (
    name === 'div' &&
    styleNumber(declarations.get('height')) === 1 &&
    declarations.has('border-top')
  )
}

/** The markdown parser draws a list item as a table of marker and text, without lines. */
function isListItem(node: RichTextElement, declarations: StyleDeclarations): boolean {
  // `border: none` tells a list item from a real table.
  if (node.name !== 'table' || declarations.get('border') !== 'none') return false
  const [marker, text, ...others] = cellsOf(node)
  // Needs exactly two cells, the first with a width, since that width becomes the item's indent.
  return text !== undefined && !others.length && stylesOf(marker).has('width')
}

function cellsOf({ children: [row] }: RichTextElement): RichTextElement[] {
  return isElement(row) ? row.children.filter(isElement) : []
}

function stylesOf(node: RichTextElement | undefined): StyleDeclarations {
  return parseStyleDeclarations(node?.attrs.style)
}

/** The room between two list items, which the markdown parser draws as an empty line. */
function isSpacer(
  node: RichTextElement,
  { fontSize }: InlineStyle,
  declarations: StyleDeclarations,
): boolean {
  // All five signs must hold, so that a paragraph the user wrote is not swallowed as a gap.
  return (
    node.name === 'p' &&
    declarations.get('margin') === '0' &&
    declarations.get('padding') === '0' &&
    resolveLineHeight(declarations.get('line-height'), fontSize) === fontSize &&
    richTextPlainText([node]) === '\u00a0'
  )
}

function listParagraph(
  table: RichTextElement,
  around: InlineStyle,
  indent: number,
  looks: LinkLooks,
): InlineParagraph {
  const [markerCell, bodyCell] = cellsOf(table)
  const marker = cellText(markerCell, around, looks)
  const body = cellText(bodyCell, around, looks)
  // Serves both as the room for the marker and as the added indent of the body: at indent 0 a
  // marker cell of 20 px puts the text at 20.
  const markerWidth = styleNumber(stylesOf(markerCell).get('width'))
  // The tab between marker and body has the body's style. Vertical room starts at 0 and grows only
  // when a spacer follows.
  return {
    runs: [...marker.runs, { ...body.style, text: '\t' }, ...body.runs],
    lineHeight: body.lineHeight,
    before: 0,
    after: 0,
    indent: indent + markerWidth,
    quote: false,
    rule: false,
    list: {
      markerWidth,
      markerInset: marker.runs[0]?.text === '●' ? 6 : 0,
      markerLineHeight: marker.lineHeight,
      bodyFontSize: body.style.fontSize,
    },
  }
}

function cellText(cell: RichTextElement | undefined, around: InlineStyle, looks: LinkLooks) {
  // A missing cell yields no runs and the surrounding style, so the caller needs no check of its
  // own.
  const style = cell ? resolveInlineStyle(around, cell) : around
  return {
    style,
    runs: cell ? inlineRuns(cell, around, looks) : [],
    lineHeight: resolveLineHeight(stylesOf(cell).get('line-height'), style.fontSize),
  }
}

function paragraphRuns(
  node: RichTextElement,
  style: InlineStyle,
  prefix: string | undefined,
  looks: LinkLooks,
): InlineRun[] {
  const children = node.children.filter((child) => !isList(child))
  // A rule has no text, so it gets a zero-width space; without any run its paragraph would be
  // dropped.
  return [
    ...(node.name === 'hr' ? [{ ...style, text: '\u200b' }] : []),
    ...(prefix ? [{ ...style, text: prefix }] : []),
    ...children.flatMap((child) => inlineRuns(child, style, looks)),
  ]
}

function paragraphOf(
  node: RichTextElement,
  runs: InlineRun[],
  { fontSize }: InlineStyle,
  indent: number,
): InlineParagraph {
  const declarations = stylesOf(node)
  const margins = wordsOf(declarations.get('margin'))
  // Reads the CSS shorthand: `8px 0 16px` gives 8 above and 16 below, `8px` gives 8 for both.
  // Without a margin it is 0 above and 12 below.
  const [above = '0', , below = margins.length ? above : '12'] = margins
  const isRule = node.name === 'hr'
  // Expects width, style and colour in this order, as in `1px solid #e5e5e5`; words 0 and 2 are
  // used.
  const border = wordsOf(declarations.get(isRule ? 'border-top' : 'border-left'))
  // `margin-top` and `margin-bottom` take precedence over the shorthand, whatever their order in
  // the style. Code blocks ignore the bottom margin.
  return {
    runs,
    lineHeight: resolveLineHeight(declarations.get('line-height'), fontSize),
    before: styleNumber(declarations.get('margin-top'), styleNumber(above)),
    after:
      node.name === 'pre'
        ? 0
        : styleNumber(declarations.get('margin-bottom'), styleNumber(below, 12)),
    indent: indent + styleNumber(declarations.get('padding-left')),
    quote: node.name === 'blockquote',
    rule: isRule,
    ...(node.name === 'pre' && { codeBlock: true }),
    ...(border.length && { borderWidth: styleNumber(border[0]), borderColor: border[2] }),
  }
}

function wordsOf(value: string | undefined): string[] {
  // A missing value gives an empty list, which the callers read as not set.
  return value?.split(/\s+/) ?? []
}
