/*
 * Lays out a document's blocks from top to bottom on A4 pages and gathers the PDF in one buffer.
 * Paragraphs and tables share the cursor `pdf.y`: each makes sure of its room with
 * `startPageUnless`, draws, and leaves the cursor below itself. All text passes through `write`,
 * which splits it into runs of one font each. Widths and line heights come from the font that is
 * set at the moment, so `useFont` has to run before anything is measured or printed.
 */
import { buffer } from 'node:stream/consumers'
import PdfKit from 'pdfkit'
import {
  columnShares,
  piecesOf,
  titleOf,
  type Block,
  type Document,
  type Paragraph,
  type Piece,
  type Table,
} from './block.ts'
import { fontFile, inFonts } from './fonts.ts'
import { printable } from './printable.ts'

/** In points, as all lengths here. */
const margin = 62
const indent = 20

/** Of the size of the letters: fonts differ in theirs. */
const ascent = 0.95
const lineHeight = 1.55

const looks = {
  title: { size: 18, before: 0, after: 14, color: '#1f2329', isBold: true },
  heading: { size: 13.5, before: 14, after: 6, color: '#2f5bd7', isBold: true },
  subheading: { size: 11.5, before: 8, after: 3, color: '#1f2329', isBold: true },
  text: { size: 10.5, before: 0, after: 6, color: '#1f2329', isBold: false },
  point: { size: 10.5, before: 0, after: 3, color: '#1f2329', isBold: false },
  label: { size: 9, before: 6, after: 1, color: '#7a808a', isBold: false },
  aside: { size: 10.5, before: 0, after: 6, color: '#5b6270', isBold: false },
}
const cell = { size: 10, color: '#1f2329', padding: 6 }

type Pdf = InstanceType<typeof PdfKit>

/** A PDF on A4. */
export async function writePdf({ language, blocks }: Document): Promise<Buffer> {
  const info = { Title: printable(titleOf(blocks)), Creator: 'Voxiny' }
  const pdf = new PdfKit({ size: 'A4', margin, info, lang: language })
  // Collecting starts before anything is drawn, but the promise is fulfilled only after `end()`:
  // awaiting it here would wait forever.
  const file = buffer(pdf)
  for (const [index, block] of blocks.entries()) {
    if (block.kind === 'table') addTable(pdf, block, language)
    else addParagraph(pdf, block, language, blocks.slice(index + 1, index + 4))
  }
  pdf.end()
  return file
}

function addParagraph(pdf: Pdf, block: Paragraph, usual: string, next: Block[] = []) {
  const { kind, level = 0, number } = block
  const { size, before, after, color, isBold } = looks[kind]
  const language = block.language ?? usual
  // At the top of a page the gap before a block is left out.
  if (pdf.y > margin) pdf.y += before
  // What stands above a text goes with it to the next page.
  const isAbove = ['heading', 'subheading', 'label'].includes(kind)
  // A heading directly above one subheading asks for 2 × 13.5 + (8 + 11.5 × 1.55 + 3) = 55.825
  // points beyond its own line.
  const below = isAbove ? 2 * size + heightOfSubheadings(next) : 0
  // `write` first moves down by the ascent, and PDFKit breaks the page where a line has no room
  // below that. Hence both are counted: 10.5 × 2.5 = 26.25 points for a plain text.
  startPageUnless(pdf, size * (ascent + lineHeight) + below)

  // Level 0 starts at 62 + 20 = 82 points; from level 8 on, points go no further in than 242.
  const left = margin + (kind === 'point' ? indent * (Math.min(level, 8) + 1) : 0)
  if (kind === 'point') {
    const { y } = pdf
    const mark = number ? `${number}.` : '•'
    const place = { x: left - (number ? indent : indent - 8), width: 60 }
    write(pdf, [{ text: mark }], language, { ...place, size, color })
    // Printing the mark moved the cursor to the next line; the text belongs beside the mark.
    pdf.y = y
  }
  const pieces = piecesOf(block).map((piece) => ({ ...piece, isBold: isBold || piece.isBold }))
  const width = pdf.page.width - margin - left
  write(pdf, pieces, language, { x: left, width, size, color, isCentred: kind === 'title' })
  pdf.y += after
}

/** Of those with which the blocks begin. */
function heightOfSubheadings(blocks: Block[]) {
  const { before, size, after } = looks.subheading
  const end = blocks.findIndex(({ kind }) => kind !== 'subheading')
  // Without a match, all of the blocks are subheadings, or there are none, which gives 0.
  return (end < 0 ? blocks.length : end) * (before + size * lineHeight + after)
}

function addTable(pdf: Pdf, table: Table, language: string) {
  const room = pdf.page.width - 2 * margin
  const widths = columnShares(table).map((share) => share * room)
  const insides = widths.map((width) => width - 2 * cell.padding)
  for (const [index, row] of table.rows.entries()) {
    const cells = widths.map((_, column) => ({
      text: row[column] ?? '',
      isBold: table.isPlain ? column === 0 : index === 0,
    }))
    // The tallest cell decides the height of the row.
    const heights = cells.map((piece, column) =>
      heightOf(pdf, piece, language, insides[column] ?? 0),
    )
    const height = Math.max(...heights) + 2 * cell.padding
    // Such a row fits on no page, so its cells become paragraphs, which can run across pages.
    if (height > pdf.page.height - 2 * margin) {
      for (const { text } of cells) addParagraph(pdf, { kind: 'text', text }, language)
      continue
    }
    // The ascent is added because `write` prints from the baseline: without it, the last line of a
    // row at the foot of a page could slip to the next page.
    startPageUnless(pdf, height + ascent * cell.size)
    const top = pdf.y
    let left = margin
    for (const [column, piece] of cells.entries()) {
      const width = widths[column] ?? 0
      pdf.rect(left, top, width, height).lineWidth(0.5)
      // The box is filled before the text is written, or it would cover the letters.
      pdf.fillAndStroke(piece.isBold ? '#f2f4f8' : '#ffffff', '#c9cdd4')
      pdf.y = top + cell.padding
      const place = { x: left + cell.padding, width: insides[column] ?? 0 }
      write(pdf, [piece], language, { ...place, ...cell })
      left += width
    }
    // Each cell left the cursor at the end of its own text; the next row starts below the tallest.
    pdf.y = top + height
  }
  pdf.y += 12
}

/** Before a text: one that breaks off at once would leave its mark behind. */
function startPageUnless(pdf: Pdf, room: number) {
  if (pdf.y + room > pdf.page.height - margin) pdf.addPage()
}

interface Place {
  x: number
  width: number
  size: number
  color: string
  isCentred?: boolean
}

function write(pdf: Pdf, pieces: Piece[], language: string, place: Place) {
  const { x, width, size, color, isCentred } = place
  const runs = pieces.flatMap((piece) =>
    inFonts({ ...piece, text: breakable(piece.text) }, language).map((run) => ({
      ...run,
      oblique: piece.isItalic === true,
    })),
  )
  if (runs.length === 0) return
  // A title 200 points long in a width of 400 starts 100 points in. One that is too long starts at
  // the left and wraps.
  const start = isCentred ? Math.max(0, width - lengthOf(pdf, runs, size)) / 2 : 0
  pdf.fillColor(color)
  // Letters of several fonts stand side by side only when they are placed by their line.
  pdf.y += ascent * size
  for (const [index, { text, font, oblique }] of runs.entries()) {
    const lineGap = useFont(pdf, font, size)
    // `continued` lets the next run go on in the same line; the last run ends the paragraph.
    const look = { baseline: 'alphabetic', continued: index < runs.length - 1 } as const
    const options = { ...look, oblique, lineGap }
    // Only the first run is given a place and a width. The others follow where the one before
    // stopped.
    if (index > 0) pdf.text(text, options)
    else pdf.text(text, x + start, pdf.y, { ...options, width: width - start })
  }
  // Takes the step to the baseline back, so that the cursor stands below the last line.
  pdf.y -= ascent * size
}

function lengthOf(pdf: Pdf, runs: { text: string; font: string }[], size: number) {
  return runs.reduce((length, { text, font }) => {
    useFont(pdf, font, size)
    return length + pdf.widthOfString(text)
  }, 0)
}

function heightOf(pdf: Pdf, piece: Piece, language: string, width: number) {
  const [first] = inFonts(piece, language)
  const lineGap = useFont(pdf, first?.font ?? 'latin-Regular', cell.size)
  // An empty cell is measured as a blank and so keeps the height of one line.
  return pdf.heightOfString(breakable(piece.text) || ' ', { width, lineGap })
}

/** What has no blank for pages, such as a file that was pasted as text, would take gigabytes to break. */
function breakable(text: string) {
  // The zero-width space allows a break without showing: 1200 such signs get one after the 500th
  // and one after the 1000th.
  return printable(text).replace(/[!-~]{500}/g, '$&\u200b')
}

/** Gives what is missing to the usual distance between lines. */
function useFont(pdf: Pdf, font: string, size: number) {
  // The font is set first, as the line height is read from it. If its own line takes 12 points at
  // size 10.5, the gap is 16.275 − 12 = 4.275.
  pdf.font(fontFile(font)).fontSize(size)
  return lineHeight * size - pdf.currentLineHeight(true)
}
