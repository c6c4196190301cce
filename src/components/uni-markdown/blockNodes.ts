/*
 * Turns the source text of one Markdown block into a rich text element styled from the given look.
 * Builders share one signature, so a caller can use them interchangeably; each strips its block's
 * own marks and passes the remaining text on as inline content, except for code, which is only
 * escaped. Tables and paragraphs also ask the piece memory for their rows and lines, so that these
 * can be reused between parses.
 */
import type { RichTextElement, RichTextNode } from '@/platform/surfaces/richText'
import { cellsOf, fenceMark, headingLevel } from './lineKinds'
import type { MarkdownLook } from './markdownLook'
import { escapeHtml } from './markdownText'
import { parseInline } from './parseInline'
import type { PieceMemory } from './pieceMemory'

/** Makes a block from its own part of the text. */
export type BlockBuilder = (
  text: string,
  look: MarkdownLook,
  memory: PieceMemory,
) => RichTextElement

const lineBreak: RichTextNode = { name: 'br', attrs: {}, children: [] }

export const headingNode: BlockBuilder = (text, look) => {
  const level = headingLevel(text)
  const name = `h${level}` as 'h1'
  // Cuts as many characters as the level counts, so `## a` loses two and leaves `a`.
  const title = text.trim().slice(level).trim()
  return { name, attrs: { style: look.styles[name] }, children: inlineNodes(title, look) }
}

export const firstHeadingNode: BlockBuilder = (text, look, memory) => {
  const heading = headingNode(text, look, memory)
  // The later declaration wins in CSS, so this overrides a top margin set by the heading's style.
  return { ...heading, attrs: { style: `${heading.attrs.style} margin-top: 0;` } }
}

export const ruleNode: BlockBuilder = (_, { styles }) => {
  return { name: 'div', attrs: { style: styles.hr }, children: [{ text: '\u200b' }] }
}

export const codeNode: BlockBuilder = (text, { styles }) => {
  const [fence = '', ...lines] = text.split('\n')
  // Drops the last line only if its mark equals the opening one. A block whose closing fence has
  // not arrived yet keeps all its lines.
  if (fenceMark(lines.at(-1) ?? '') === fenceMark(fence)) lines.pop()
  const children = [{ text: escapeHtml(lines.join('\n')) }]
  const code: RichTextNode = { name: 'code', attrs: { style: styles.fencedCode }, children }
  return { name: 'pre', attrs: { style: styles.pre }, children: [code] }
}

export const quoteNode: BlockBuilder = (text, look) => {
  // Removes one level of quoting and one space after it: `>> a` becomes `> a`. A line without `>`
  // stays as it is.
  const lines = text.split('\n').map((line) => line.replace(/^[^>]*> ?/, ''))
  return {
    name: 'blockquote',
    attrs: { style: look.styles.blockquote },
    children: inlineNodes(lines.join(' '), look),
  }
}

export const tableNode: BlockBuilder = (text, look, memory) => {
  // The skipped second entry is the line between header and body.
  const [header = '', , ...others] = text.split('\n')
  // Rows made of nothing but pipes and blanks are left out, before the last row is determined.
  const rows = others.filter((row) => /[^|\s]/.test(row))
  return {
    name: 'table',
    attrs: { style: look.styles.table },
    children: [
      rowNode('th', header, look.styles.tr, look),
      ...rows.flatMap((row, index) => {
        // The last row has its own style, so the kind goes to the memory along with the text: the
        // same row looks different once another follows it.
        const kind = index === rows.length - 1 ? 'trLast' : 'tr'
        return memory.take(kind, row, (copy) => [rowNode('td', copy, look.styles[kind], look)])
      }),
    ],
  }
}

function rowNode(
  name: 'th' | 'td',
  row: string,
  style: string,
  look: MarkdownLook,
): RichTextElement {
  const children = cellsOf(row).map((cell) => ({
    name,
    attrs: { style: look.styles[name] },
    children: inlineNodes(cell, look),
  }))
  return { name: 'tr', attrs: { style }, children }
}

export const paragraphNode: BlockBuilder = (text, look, memory) => {
  const children = text.split('\n').flatMap((line, index) => {
    // Blanks at the end are cut before the lookup, so they make no difference to the remembered
    // line.
    const nodes = memory.take('line', line.trimEnd(), (copy) => inlineNodes(copy, look))
    return index ? [lineBreak, ...nodes] : nodes
  })
  return plainParagraph(children, look)
}

export function plainParagraph(
  children: readonly RichTextNode[],
  { styles }: MarkdownLook,
): RichTextElement {
  return { name: 'p', attrs: { style: styles.p }, children }
}

function inlineNodes(text: string, look: MarkdownLook): RichTextNode[] {
  // Escaping comes first, so that parsing works on text whose HTML characters are already
  // entities.
  return parseInline(escapeHtml(text), look)
}
