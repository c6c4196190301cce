/*
 * Builds a Word file from a document's blocks with the docx library. The look lies in named
 * styles; paragraphs and cells add fonts and a language of their own only where their language
 * differs from the document's. Numbers of points aren't written as text: `listFor` gives each
 * point the reference of a numbering that Word counts by itself. It collects these numberings in
 * `lists` while the blocks are gone through in order, so the contents have to be complete before
 * the file is put together.
 */
import {
  AlignmentType,
  BorderStyle,
  Document,
  LevelFormat,
  Packer,
  Paragraph,
  ShadingType,
  Table,
  TableCell,
  TableRow,
  TextRun,
  WidthType,
} from 'docx'
import {
  columnShares,
  piecesOf,
  titleOf,
  type Block,
  type Document as Source,
  type Paragraph as SourceParagraph,
  type Table as SourceTable,
} from './block.ts'
import { languageOfText } from './languageOfText.ts'
import { printable } from './printable.ts'

/** A document for Word and its like, on A4. */
export function writeWord({ language, blocks }: Source): Promise<Buffer> {
  const { lists, listFor } = numberedLists()
  const contents = blocks.flatMap((block: Block) => {
    // The empty paragraph sets the table apart from what follows; Word would join two tables that
    // touch.
    if (block.kind === 'table') return [table(block, language), new Paragraph({ style: 'Cell' })]
    return [paragraph(block, language, listFor(block))]
  })
  const page = { size: { width: 11906, height: 16838 }, margin }
  // `lists` is copied here, so a numbering that was added later would be missing from the file.
  const file = new Document({
    creator: 'Voxiny',
    title: printable(titleOf(blocks)),
    styles: stylesIn(language),
    numbering: { config: [listOf(bullets, 1, '•'), ...lists] },
    sections: [{ properties: { page }, children: contents }],
  })
  return Packer.toBuffer(file)
}

/** In twentieths of a point, as all lengths here. */
const margin = { top: 1300, right: 1300, bottom: 1300, left: 1300 }
/**
 * The room between the margins, 11906 − 2 × 1300 = 9306, rounded down.
 */
const width = 9300

/**
 * These are ids of styles: a name that is changed here has to change in `stylesIn` too.
 */
const styleOf = {
  title: 'Title',
  heading: 'Heading1',
  subheading: 'Heading2',
  text: 'Normal',
  point: 'Point',
  label: 'Label',
  aside: 'Aside',
}

function paragraph(block: SourceParagraph, usual: string, reference: string) {
  const { kind, level = 0 } = block
  const language = block.language ?? languageOfText(block.text, usual)
  // Word knows nine levels, 0 to 8. Only points use this, though `listFor` answers for other
  // paragraphs as well.
  const numbering = { reference, level: Math.min(level, deepest) }
  return new Paragraph({
    style: styleOf[kind],
    ...(kind === 'point' && { numbering }),
    children: piecesOf(block).flatMap(({ text, isBold, isItalic }) =>
      runs(text, { bold: isBold, italics: isItalic, ...(language !== usual && letters(language)) }),
    ),
  })
}

/**
 * Word shows no line break for a "\n" inside a run, so each further line becomes a run that starts
 * with a break.
 */
function runs(text: string, look: object) {
  return printable(text)
    .split('\n')
    .map((line, index) => new TextRun({ ...look, text: line, ...(index > 0 && { break: 1 }) }))
}

function table(source: SourceTable, usual: string) {
  const widths = columnShares(source).map((share) => Math.round(share * width))
  // The size of a border counts eighths of a point: 4 is half a point.
  const line = { style: BorderStyle.SINGLE, size: 4, color: 'C9CDD4' }
  return new Table({
    width: { size: width, type: WidthType.DXA },
    columnWidths: widths,
    margins: { left: 110, right: 110 },
    borders: {
      top: line,
      bottom: line,
      left: line,
      right: line,
      insideHorizontal: line,
      insideVertical: line,
    },
    rows: source.rows.map((row, index) => {
      const isHead = !source.isPlain && index === 0
      // Cells follow the columns, not the row, so a row that is too short is filled up with empty
      // cells.
      const cells = widths.map((size, column) => {
        const text = row[column] ?? ''
        const isName = source.isPlain ? column === 0 : isHead
        const language = languageOfText(text, usual)
        const look = { bold: isName, ...(language !== usual && letters(language)) }
        return new TableCell({
          width: { size, type: WidthType.DXA },
          ...(isName && { shading: { type: ShadingType.CLEAR, fill: 'F2F4F8' } }),
          children: [new Paragraph({ style: 'Cell', children: runs(text, look) })],
        })
      })
      // Word repeats a head row on each page that the table reaches, and moves a row to the next
      // page rather than split it.
      return new TableRow({ children: cells, tableHeader: isHead, cantSplit: true })
    }),
  })
}

const eastAsianFonts: Record<string, string> = {
  'ja-JP': 'Yu Gothic',
  'zh-TW': 'Microsoft JhengHei',
  ko: 'Malgun Gothic',
}

/** The same sign looks different in Chinese and in Japanese: Word has to be told. */
function letters(language: string) {
  // Word wants a region for Korean. Languages other than Korean, Japanese and Chinese, such as
  // "en-US", show East Asian signs the way "zh-CN" does.
  const eastAsia = language === 'ko' ? 'ko-KR' : /^(ja|zh)/.test(language) ? language : 'zh-CN'
  return {
    font: {
      ascii: 'Arial',
      hAnsi: 'Arial',
      cs: 'Arial',
      eastAsia: eastAsianFonts[language] ?? 'Microsoft YaHei',
    },
    language: { value: language, eastAsia },
  }
}

const deepest = 8
const bullets = 'bullets'

/** Word counts by itself: whoever doesn't count on at their level begins a list of their own. */
function numberedLists() {
  const lists: ReturnType<typeof listOf>[] = []
  // The latest list of each level with the number that would continue it. A nested list doesn't
  // disturb the one around it.
  const open: { reference: string; next: number }[] = []
  const listFor = ({ level = 0, number }: SourceParagraph) => {
    if (number === undefined) return bullets
    let list = open[level]
    // With 1, 2, 1 at one level, the 2 continues "numbers 0", and the second 1 opens "numbers 1".
    // A list that begins with 5 starts counting there.
    if (list?.next !== number) {
      list = { reference: `numbers ${lists.length}`, next: number }
      open[level] = list
      lists.push(listOf(list.reference, number))
    }
    list.next++
    return list.reference
  }
  return { lists, listFor }
}

function listOf(reference: string, start: number, mark?: string) {
  // A point may stand at any level, so each numbering defines all of them. "%1." is Word's
  // placeholder for the count of the first level; the indent grows by 360, or 18 points, a level.
  const levels = Array.from({ length: deepest + 1 }, (_, level) => ({
    level,
    start,
    format: mark ? LevelFormat.BULLET : LevelFormat.DECIMAL,
    text: mark ?? `%${level + 1}.`,
    alignment: AlignmentType.LEFT,
    style: { paragraph: { indent: { left: 360 * (level + 1), hanging: 360 } } },
  }))
  return { reference, levels }
}

function stylesIn(language: string) {
  const named = (name: string, spacing: object, run: object = {}) => ({
    id: name,
    name,
    basedOn: 'Normal',
    run,
    paragraph: { spacing },
  })
  // Letter sizes count half points, so 22 is 11 points; `line` counts 240ths of a line, so 324 is
  // 1.35 lines. `keepNext` holds a heading or label on the page of the paragraph after it.
  return {
    default: {
      document: {
        run: { ...letters(language), color: '1F2329', size: 22 },
        paragraph: { spacing: { after: 120, line: 324 } },
      },
      title: {
        run: { bold: true, size: 36 },
        paragraph: { spacing: { after: 280 }, alignment: AlignmentType.CENTER },
      },
      heading1: {
        run: { bold: true, size: 27, color: '2F5BD7' },
        paragraph: { spacing: { before: 320, after: 120 }, keepNext: true },
      },
      heading2: {
        run: { bold: true, size: 23 },
        paragraph: { spacing: { before: 180, after: 60 }, keepNext: true },
      },
    },
    paragraphStyles: [
      named('Point', { after: 60 }),
      named('Cell', { before: 60, after: 60, line: 276 }, { size: 21 }),
      {
        ...named('Label', {}, { size: 18, color: '7A808A' }),
        paragraph: { spacing: { before: 160, after: 20 }, keepNext: true },
      },
      named('Aside', { after: 120 }, { color: '5B6270' }),
    ],
  }
}
