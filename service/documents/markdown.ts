import { marked, type Token, type Tokens } from 'marked'
import { piecesOf, type Block, type Paragraph, type Piece } from './block.ts'

/** Reads what the service or people wrote about a recording. Nothing of its signs is left. */
export function readMarkdown(text: string): Block[] {
  const sparse = text
    // The lexer looks at each blank anew for all that follow it: thousands would take minutes.
    .replace(/[^\S\n]{100,}/g, (blanks) => blanks.slice(0, 100))
    // It reads a quotation once more for each one around it. Nothing shows how deep it stands.
    .replace(/^((?:[^\S\n]*>){10})(?:[^\S\n]*>)+/gm, '$1')
  return blocksIn(marked.lexer(sparse, { gfm: true, breaks: true }))
}

function blocksIn(tokens: Token[], level = 0): Block[] {
  return tokens.flatMap((token): Block[] => {
    if (token.type === 'heading') return paragraphOf('subheading', token.tokens)
    if (token.type === 'list') return pointsOf(token as Tokens.List, level)
    if (token.type === 'table') return [tableOf(token as Tokens.Table)]
    if (token.type === 'blockquote') return blocksIn(token.tokens ?? [], level)
    if (token.type === 'code') return [{ kind: 'text', text: token.text }]
    if (token.type === 'space' || token.type === 'hr' || token.type === 'def') return []
    return paragraphOf('text', 'tokens' in token && token.tokens ? token.tokens : [token])
  })
}

function paragraphOf(kind: Paragraph['kind'], tokens: Token[] = []): Paragraph[] {
  const pieces = piecesIn(tokens)
  const text = pieces.map((piece) => piece.text).join('')
  if (!text.trim()) return []
  const isPlain = pieces.every(({ isBold, isItalic }) => !isBold && !isItalic)
  return [{ kind, text, ...(!isPlain && { pieces }) }]
}

function pointsOf({ items, ordered, start }: Tokens.List, level: number): Block[] {
  return items.flatMap((item, index) => {
    const isList = ({ type }: Token) => type === 'list'
    const own = item.tokens.filter((token) => !isList(token) && token.type !== 'checkbox')
    const inside = blocksIn(own, level)
    const [first, ...rest] = inside
    const number = ordered && { number: (Number(start) || 1) + index }
    const isText = first && first.kind !== 'table'
    const mark = item.task ? (item.checked ? '✓ ' : '☐ ') : ''
    return [
      ...(isText ? [{ ...withMark(first, mark), kind: 'point' as const, level, ...number }] : []),
      ...(isText ? rest : inside),
      ...blocksIn(item.tokens.filter(isList), level + 1),
    ]
  })
}

function withMark(paragraph: Paragraph, mark: string): Paragraph {
  const { text, pieces } = paragraph
  return { ...paragraph, text: mark + text, ...(pieces && { pieces: [{ text: mark }, ...pieces] }) }
}

function tableOf({ header, rows }: Tokens.Table): Block {
  const read = (cells: Tokens.TableCell[]) =>
    cells.map(({ tokens }) =>
      piecesIn(tokens)
        .map(({ text }) => text)
        .join(''),
    )
  return { kind: 'table', isPlain: false, rows: [header, ...rows].map(read) }
}

function piecesIn(tokens: Token[], look: Omit<Piece, 'text'> = {}): Piece[] {
  return tokens.flatMap((token): Piece[] => {
    const inside = 'tokens' in token ? (token.tokens ?? []) : []
    if (/^<br\s*\/?>$/i.test(token.raw) || token.type === 'br') return [{ ...look, text: '\n' }]
    if (token.type === 'strong') return piecesIn(inside, { ...look, isBold: true })
    if (token.type === 'em') return piecesIn(inside, { ...look, isItalic: true })
    if (token.type === 'link' && token.text !== token.href) {
      return [...piecesIn(inside, look), { ...look, text: ` (${token.href})` }]
    }
    if (inside.length > 0) return piecesIn(inside, look)
    return [{ ...look, text: 'text' in token ? String(token.text) : token.raw }]
  })
}

const signs = /[\\`*_[\]<>|~]|^(?=#{1,6}\s)|^(?=[-+]\s|[-=]+\s*$)|(?<=^\d{1,9})(?=[.)]\s)/gm

/** The same document as markdown. */
export function writeMarkdown(blocks: Block[]) {
  const escaped = (text: string) => text.replace(signs, (sign) => `\\${sign}`)
  return joinBlocks(blocks, (block) => {
    if (block.kind === 'table') {
      const rows = block.isPlain ? [['', ''], ...block.rows] : block.rows
      const lines = rows.map(
        (row) => `| ${row.map((cell) => escaped(cell).replace(/\n/g, ' ')).join(' | ')} |`,
      )
      const dashes = `|${' --- |'.repeat(rows[0]?.length ?? 0)}`
      return [lines[0], dashes, ...lines.slice(1)].join('\n')
    }
    const text = piecesOf(block)
      .map((piece) => {
        const words = piece.text.trim()
        const [before = '', after = ''] = words ? piece.text.split(words, 2) : [piece.text]
        const mark = words ? `${piece.isBold ? '**' : ''}${piece.isItalic ? '*' : ''}` : ''
        return `${before}${mark}${escaped(words)}${[...mark].toReversed().join('')}${after}`
      })
      .join('')
    const indent = '    '.repeat(block.level ?? 0)
    const lines = (first: string, others: string) => first + text.replace(/\n/g, `  \n${others}`)
    if (block.kind === 'point') {
      const mark = block.number ? `${block.number}. ` : '- '
      return lines(`${indent}${mark}`, `${indent}  `)
    }
    const marks = { title: '# ', heading: '## ', subheading: '### ' } as Record<string, string>
    const mark = marks[block.kind]
    return mark ? mark + text.replace(/\n/g, ' ') : lines('', '')
  })
}

/** Between blocks there is an empty line, but none between the points of a list. */
export function joinBlocks(blocks: Block[], write: (block: Block) => string) {
  let text = ''
  for (const [index, block] of blocks.entries()) {
    const before = blocks[index - 1]?.kind
    const isClose = (before === 'point' && block.kind === 'point') || before === 'label'
    text += `${index === 0 ? '' : isClose ? '\n' : '\n\n'}${write(block)}`
  }
  return `${text}\n`
}
