import { cutText } from '@/common/textLength'
import { logFor } from '@/platform/log'
import type { RichTextElement, RichTextNode } from '@/platform/surfaces/richText'
import { plainParagraph } from './blockNodes'
import type { MarkdownLook } from './markdownLook'
import { normalStyles } from './markdownStyles'
import { escapeHtml, prepareMarkdownText } from './markdownText'
import { pieceMemory } from './pieceMemory'
import { readBlocks, type MarkdownBlock } from './readBlocks'

const { error: logError } = logFor('components/uni-markdown/markdownParser')

/** One root element with the blocks of the text. */
type MarkdownTree = readonly [RichTextElement]

const plainLook: MarkdownLook = { styles: normalStyles }

/** So many blocks at the end can change when the text goes on: what follows a block shapes it. */
const openBlocks = 3

export function parseMarkdown(text: string, look?: MarkdownLook): MarkdownTree {
  return markdownParser()(prepareMarkdownText(text), look)
}

/**
 * Parses the states of one text, each prepared already. What stays as it was stays the same
 * objects, and a text that changed at its end is read from its open blocks on.
 */
export function markdownParser() {
  const memory = pieceMemory()
  let lastText = ''
  let lastLook = plainLook
  let blocks: readonly MarkdownBlock[] = []

  function update(text: string, look: MarkdownLook) {
    const isContinued = look === lastLook && isSameUpTo(blocks.at(-1)?.start, text, lastText)
    const settled = isContinued ? blocks.slice(0, -openBlocks) : []
    const position = settled.length ? (blocks[settled.length]?.start ?? 0) : 0
    if (look !== lastLook) memory.forget()
    memory.turn(isContinued ? [] : blocks.filter((block) => looksSame(block, lastLook, look)))
    blocks = [...settled, ...readBlocks(text, position, look, memory)]
    lastText = text
    lastLook = look
    return blocks.flatMap(({ nodes }) => nodes)
  }

  return (text: string, look = plainLook): MarkdownTree => {
    const rootOf = (children: readonly RichTextNode[]): MarkdownTree => [
      { name: 'div', attrs: { style: look.styles.root }, children },
    ]
    try {
      return rootOf(update(text, look))
    } catch (error) {
      logError('parseMarkdown error:', error)
      const plain = escapeHtml(cutText(text, 10_000)).replaceAll('\n', ' ')
      return rootOf([plainParagraph([{ text: plain }], look)])
    }
  }
}

/** Much quicker than `startsWith`, which reads letter by letter. */
function isSameUpTo(position: number | undefined, a: string, b: string): boolean {
  return a.slice(0, position) === b.slice(0, position)
}

/** Other badges change blocks with links only. */
function looksSame({ source }: MarkdownBlock, before: MarkdownLook, look: MarkdownLook): boolean {
  if (!source) return false
  return look === before || (look.styles === before.styles && !source.includes(']('))
}
