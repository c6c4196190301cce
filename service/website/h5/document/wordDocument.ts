import { dataUrl } from '../base64.ts'
import { unzip } from '../zip.ts'
import { readLists } from './lists.ts'
import { dress, groundCss, letterCss, paragraphCss, pixels, type Css } from './looks.ts'
import { readStyles } from './styles.ts'
import { attribute, childOf, childrenOf, numberIn, parseXml } from './xml.ts'

/** A Word document as an article, and the sheet of paper that it is written for, in px. */
export interface WordDocument {
  article: HTMLElement
  paper: { width: number; height: number; margin: number }
}

const a4 = { width: 794, height: 1123, margin: 76 }

export async function readWordDocument(contents: ArrayBuffer): Promise<WordDocument> {
  const open = unzip(contents)
  const part = async (name: string) => parseXml(await open(`word/${name}`))
  const body = childOf(await part('document.xml'), 'body')
  if (!body) throw new Error('This is no document')
  const { base, styleNamed } = readStyles(await part('styles.xml'))
  const listMark = readLists(await part('numbering.xml'))
  const pictures = await readPictures(await part('_rels/document.xml.rels'), open)

  const article = dress(document.createElement('article'), { ...base.letters })
  article.append(...blocksIn(body))
  return { article, paper: paperOf(childOf(body, 'sectPr')) }

  function blocksIn(parent: Element): HTMLElement[] {
    return childrenOf(parent).flatMap((child) => {
      if (child.localName === 'p') return [paragraph(child)]
      if (child.localName === 'tbl') return [table(child)]
      const content = child.localName === 'sdt' && childOf(child, 'sdtContent')
      return content ? blocksIn(content) : []
    })
  }

  function paragraph(source: Element): HTMLElement {
    const properties = childOf(source, 'pPr')
    const style = styleNamed(attribute(childOf(properties, 'pStyle')))
    const element = document.createElement(style.heading ? `h${style.heading}` : 'p')
    dress(element, {
      ...base.paragraph,
      ...style.paragraph,
      ...style.letters,
      ...paragraphCss(properties),
    })
    const item = listMark(properties)
    if (item) {
      element.className = 'item'
      element.style.marginLeft = `${(item.level + 1) * 24}px`
      const mark = document.createElement('span')
      mark.className = 'mark'
      mark.textContent = item.mark
      element.append(mark)
    }
    element.append(...letters(source))
    // An empty paragraph is as high as a line.
    if (!element.textContent && !element.querySelector('img')) element.append('\u200b')
    return element
  }

  function letters(parent: Element): Node[] {
    return childrenOf(parent).flatMap((child) => {
      if (child.localName === 'r') return [run(child)]
      const isAround = ['hyperlink', 'ins', 'smartTag', 'sdtContent', 'sdt', 'fldSimple']
      return isAround.includes(child.localName) ? letters(child) : []
    })
  }

  function run(source: Element): HTMLElement {
    const element = dress(document.createElement('span'), letterCss(childOf(source, 'rPr')))
    for (const piece of childrenOf(source)) {
      if (piece.localName === 't') element.append(piece.textContent ?? '')
      if (piece.localName === 'tab') element.append('\u2003')
      if (piece.localName === 'br' || piece.localName === 'cr') {
        element.append(document.createElement('br'))
      }
      if (piece.localName === 'drawing') element.append(...picturesIn(piece))
    }
    return element
  }

  function picturesIn(drawing: Element): HTMLElement[] {
    return [...drawing.getElementsByTagNameNS('*', 'blip')].flatMap((blip) => {
      const source = pictures.get(blip.getAttribute('r:embed') ?? '')
      if (!source) return []
      const [extent] = drawing.getElementsByTagNameNS('*', 'extent')
      const width = Number(extent?.getAttribute('cx')) / 9525
      const image = document.createElement('img')
      image.src = source
      image.alt = ''
      return [width > 0 ? dress(image, { width: `${Math.round(width)}px` }) : image]
    })
  }

  function table(source: Element): HTMLElement {
    const element = document.createElement('table')
    const columns = childrenOf(childOf(source, 'tblGrid'), 'gridCol').map(
      (column) => numberIn(column, 'w') ?? 0,
    )
    const width = columns.reduce((sum, column) => sum + column, 0)
    const group = document.createElement('colgroup')
    for (const column of width ? columns : []) {
      const col = dress(document.createElement('col'), { width: `${(column / width) * 100}%` })
      group.append(col)
    }
    element.append(group)
    /** The cells that may reach further down, by the column in which they begin. */
    const above = new Map<number, HTMLTableCellElement>()
    for (const row of childrenOf(source, 'tr')) element.append(tableRow(row, above))
    return element
  }

  function tableRow(source: Element, above: Map<number, HTMLTableCellElement>) {
    const row = document.createElement('tr')
    let column = 0
    for (const cell of childrenOf(source, 'tc')) {
      const properties = childOf(cell, 'tcPr')
      const span = numberIn(childOf(properties, 'gridSpan')) ?? 1
      const merge = childOf(properties, 'vMerge')
      const upper = above.get(column)
      if (merge && attribute(merge) !== 'restart' && upper) {
        upper.rowSpan++
      } else {
        const element = dress(document.createElement('td'), cellCss(properties))
        element.colSpan = span
        element.append(...blocksIn(cell))
        row.append(element)
        above.set(column, element)
      }
      column += span
    }
    return row
  }
}

function cellCss(properties: Element | undefined): Css {
  const isCentred = attribute(childOf(properties, 'vAlign')) === 'center'
  return { ...groundCss(properties), ...(isCentred && { 'vertical-align': 'middle' }) }
}

function paperOf(section: Element | undefined): WordDocument['paper'] {
  const size = childOf(section, 'pgSz')
  const width = numberIn(size, 'w')
  const height = numberIn(size, 'h')
  if (!width || !height) return a4
  const margin = pixels(numberIn(childOf(section, 'pgMar'), 'left') ?? 1134)
  return {
    width: Math.round(pixels(width)),
    height: Math.round(pixels(height)),
    margin: Math.min(margin, pixels(width) / 4),
  }
}

const pictureTypes: Record<string, string> = {
  png: 'image/png',
  jpg: 'image/jpeg',
  jpeg: 'image/jpeg',
  gif: 'image/gif',
}

/** The pictures in a document, by the name that it gives them. */
async function readPictures(
  relations: Element | undefined,
  open: (path: string) => Promise<ArrayBuffer | undefined>,
) {
  const pictures = new Map<string, string>()
  for (const relation of childrenOf(relations, 'Relationship')) {
    const target = relation.getAttribute('Target') ?? ''
    const type = pictureTypes[target.split('.').at(-1)?.toLowerCase() ?? '']
    const contents =
      type && (await open(target.startsWith('/') ? target.slice(1) : `word/${target}`))
    if (contents) pictures.set(relation.getAttribute('Id') ?? '', await dataUrl(type, contents))
  }
  return pictures
}
