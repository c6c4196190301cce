import type { Block } from './block.ts'
import { joinBlocks } from './markdown.ts'

/** The document as a text without any signs, for every editor. */
export function writePlainText(blocks: Block[]) {
  return joinBlocks(blocks, (block) => {
    if (block.kind === 'table') return block.rows.map((row) => row.join('\t')).join('\n')
    if (block.kind !== 'point') return block.text
    const indent = '  '.repeat(block.level ?? 0)
    const mark = block.number ? `${block.number}. ` : '• '
    return `${indent}${mark}${block.text.replace(/\n/g, `\n${indent}  `)}`
  })
}
