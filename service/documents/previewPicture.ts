/*
 * Draws the beginning of a document as one SVG with about the proportions of A4. `top` runs down
 * the page: table rows and paragraphs are placed at it and then push it on by their height.
 * `linesOf` wraps the text by estimated widths, since no font is at hand to measure, and `textAt`
 * escapes each line for the markup.
 */
import { columnShares, type Block } from './block.ts'
import { xmlText } from './printable.ts'

const width = 600
const height = 848
const margin = 48

const plain = { size: 13, before: 0, after: 7, fill: '#41464f', weight: 400 }
const looks = {
  title: { size: 24, before: 0, after: 22, fill: '#1f2329', weight: 700 },
  heading: { size: 17, before: 16, after: 10, fill: '#2f5bd7', weight: 700 },
  subheading: { size: 14, before: 8, after: 5, fill: '#1f2329', weight: 700 },
  text: plain,
  label: plain,
  aside: plain,
  point: { ...plain, after: 5 },
}

/** The first page of a document as an SVG. */
export function previewPicture(blocks: Block[]) {
  const parts: string[] = []
  let top = margin
  for (const block of blocks) {
    if (block.kind === 'table') {
      const widths = columnShares(block).map((share) => share * (width - 2 * margin))
      for (const [index, row] of block.rows.entries()) {
        const cells = row.map((text, column) => linesOf(text, (widths[column] ?? 0) - 20, 12.5))
        // Each line takes 18 and the padding 12, so a row whose longest cell has two lines is 48
        // high.
        const rowHeight = Math.max(...cells.map((lines) => lines.length)) * 18 + 12
        let left = margin
        for (const [column, lines] of cells.entries()) {
          const isName = block.isPlain ? column === 0 : index === 0
          const cell = widths[column] ?? 0
          parts.push(
            `<rect x="${left}" y="${top}" width="${cell}" height="${rowHeight}" fill="${isName ? '#f2f4f8' : '#fff'}" stroke="#c9cdd4"/>`,
            ...lines.map((line, place) =>
              textAt(left + 10, top + 19 + place * 18, line, 12.5, isName ? 700 : 400, '#1f2329'),
            ),
          )
          left += cell
        }
        top += rowHeight
      }
      top += 12
      continue
    }
    const { size, before, after, fill, weight } = looks[block.kind]
    const isTitle = block.kind === 'title'
    const indent = block.kind === 'point' ? 14 : 0
    top += before
    if (indent)
      parts.push(`<circle cx="${margin + 4}" cy="${top + size * 0.62}" r="2" fill="${fill}"/>`)
    for (const line of linesOf(block.text, width - 2 * margin - indent, size)) {
      const left = isTitle ? width / 2 : margin + indent
      // SVG places text by its baseline, hence the size is added to the top of the line.
      parts.push(textAt(left, top + size, line, size, weight, fill, isTitle))
      top += size * 1.55
    }
    top += after
    // Whatever lies below the page is cut off by the view box, so further blocks would only make
    // the picture larger.
    if (top > height) break
  }
  // Order is depth in SVG: the white page lies at the back, and a fade to white covers the last 60
  // units in front of the text.
  return (
    `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}" viewBox="0 0 ${width} ${height}" font-family="system-ui, sans-serif">` +
    `<rect width="${width}" height="${height}" fill="#fff"/>${parts.join('')}` +
    `<linearGradient id="end" x2="0" y2="1"><stop stop-color="#fff" stop-opacity="0"/><stop offset="1" stop-color="#fff"/></linearGradient>` +
    `<rect y="${height - 60}" width="${width}" height="60" fill="url(#end)"/></svg>`
  )
}

function textAt(
  x: number,
  y: number,
  text: string,
  size: number,
  weight: number,
  fill: string,
  isCentred = false,
) {
  const anchor = isCentred ? ' text-anchor="middle"' : ''
  return `<text x="${x}" y="${y}" font-size="${size}" font-weight="${weight}" fill="${fill}"${anchor}>${xmlText(text)}</text>`
}

/** Pictures break no lines by themselves. Words stay whole; Chinese and Japanese have none here. */
function linesOf(text: string, room: number, size: number) {
  // There is at least one line, so an empty text still takes up the height of one.
  const lines = ['']
  let used = 0
  // A run of Latin letters, digits and signs is one piece; any other character, blanks included,
  // is a piece by itself.
  for (const piece of text.match(/[\x21-\x7e’“”]+|[^]/gu) ?? []) {
    // At size 13, "Hello" counts as 5 × 0.56 × 13 = 36.4 wide, and a Chinese sign as 13.
    const length = [...piece].reduce(
      (sum, sign) => sum + size * (/[\x20-\x7e’“”]/.test(sign) ? 0.56 : 1),
      0,
    )
    // A line never begins with such a sign.
    const isBound = /^[、。，．！？：；）」』\s]/.test(piece)
    // A word wider than the room stays whole and juts out; without `used > 0` it would leave an
    // empty line before it.
    if (used > 0 && used + length > room && !isBound) {
      lines.push('')
      used = 0
    }
    lines.push(`${lines.pop() ?? ''}${piece}`)
    used += length
  }
  return lines
}
