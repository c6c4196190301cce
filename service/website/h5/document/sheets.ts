import { drawSvg } from '../picture.ts'
import type { WordDocument } from './wordDocument.ts'

/**
 * Draws the document as it stands on paper. Each sheet is used and forgotten before the next one is
 * drawn: phones have room for few.
 */
export async function drawSheets<Used>(
  source: WordDocument,
  use: (sheet: HTMLCanvasElement) => Promise<Used>,
): Promise<Used[]> {
  const { height, margin } = source.paper
  const used: Used[] = []
  for (const cut of layOut(source, (article) => cutIntoSheets(article, height - 2 * margin))) {
    const sheet = await draw(source, cut, height)
    used.push(await use(sheet))
    sheet.width = 0
  }
  return used
}

/** Draws the whole document as one picture. */
export async function drawWhole(source: WordDocument): Promise<HTMLCanvasElement> {
  const bottom = layOut(source, (article) => Math.ceil(article.getBoundingClientRect().height))
  return draw(source, { top: 0, bottom }, bottom + 2 * source.paper.margin)
}

/** Measures the document out of sight, as wide as on paper. The page has its styles already. */
function layOut<Measure>(
  { article: shown, paper: { width, margin } }: WordDocument,
  measure: (article: HTMLElement) => Measure,
): Measure {
  const article = shown.cloneNode(true) as HTMLElement
  const host = document.createElement('div')
  host.style.cssText = `position: fixed; left: -10000px; top: 0; width: ${width - 2 * margin}px`
  host.append(article)
  document.body.append(host)
  try {
    return measure(article)
  } finally {
    host.remove()
  }
}

interface Cut {
  top: number
  bottom: number
}

/** Cuts between lines, never through one, unless a picture is higher than a sheet. */
function cutIntoSheets(article: HTMLElement, height: number): Cut[] {
  const { top: start, height: whole } = article.getBoundingClientRect()
  const lines = linesIn(article).map(({ top, bottom }) => ({
    top: top - start,
    bottom: bottom - start,
  }))
  const cuts: Cut[] = []
  let top = 0
  while (top < whole) {
    let bottom = Math.min(whole, top + height)
    if (bottom < whole) {
      for (const line of lines.toReversed()) {
        if (line.top < bottom && line.bottom > bottom) bottom = line.top
      }
      if (bottom <= top) bottom = top + height
    }
    cuts.push({ top, bottom })
    top = bottom
  }
  return cuts.length > 0 ? cuts : [{ top: 0, bottom: 0 }]
}

/** Where lines of text and pictures stand, from top to bottom. */
function linesIn(article: HTMLElement): DOMRect[] {
  const range = document.createRange()
  const boxes = [...article.querySelectorAll('img')].map((image) => image.getBoundingClientRect())
  const texts = document.createTreeWalker(article, NodeFilter.SHOW_TEXT)
  while (texts.nextNode()) {
    range.selectNodeContents(texts.currentNode)
    boxes.push(...range.getClientRects())
  }
  return boxes.toSorted((one, other) => one.top - other.top)
}

function draw({ article, styles, paper }: WordDocument, { top, bottom }: Cut, height: number) {
  const { width, margin } = paper
  const part = document.createElement('div')
  part.style.cssText = `height: ${bottom - top}px; overflow: hidden`
  const style = document.createElement('style')
  style.textContent = styles
  const moved = document.createElement('div')
  moved.style.marginTop = `${-top}px`
  moved.append(article.cloneNode(true))
  part.append(style, moved)
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}">
    <foreignObject x="${margin}" y="${margin}" width="${width - 2 * margin}" height="${bottom - top}">
      ${new XMLSerializer().serializeToString(part)}
    </foreignObject>
  </svg>`
  return drawSvg(svg, width, height, '#ffffff')
}
