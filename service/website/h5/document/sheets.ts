import { drawSvg } from '../picture.ts'
import { documentStyle } from './style.ts'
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
  const paper = layOut(source)
  try {
    const used: Used[] = []
    for (const cut of cutIntoSheets(paper.article, height - 2 * margin)) {
      const sheet = await draw(partOf(paper.article, cut), cut, source.paper)
      used.push(await use(sheet))
      sheet.width = 0
    }
    return used
  } finally {
    paper.remove()
  }
}

/** Draws the whole document as one picture. */
export async function drawWhole(source: WordDocument): Promise<HTMLCanvasElement> {
  const { width, margin } = source.paper
  const paper = layOut(source)
  try {
    const whole = { top: 0, bottom: Math.ceil(paper.article.getBoundingClientRect().height) }
    const height = whole.bottom + 2 * margin
    return await draw(partOf(paper.article, whole), whole, { width, height, margin })
  } finally {
    paper.remove()
  }
}

/** Out of sight, as wide as on paper. */
function layOut({ article: shown, paper: { width, margin } }: WordDocument) {
  const article = shown.cloneNode(true) as HTMLElement
  const host = document.createElement('div')
  host.style.cssText = `position: fixed; left: -10000px; top: 0; width: ${width - 2 * margin}px`
  host.append(article)
  document.body.append(host)
  return { article, remove: () => host.remove() }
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

interface Part {
  article: string
  /** How far its beginning is from where the whole document begins. */
  top: number
}

/** Only what stands between the cuts: a long document would take too long to draw for each sheet. */
function partOf(article: HTMLElement, { top, bottom }: Cut): Part {
  const start = article.getBoundingClientRect().top
  const blocks = [...article.children].filter((block) => {
    const edges = block.getBoundingClientRect()
    return edges.bottom - start > top && edges.top - start < bottom
  })
  const part = article.cloneNode() as HTMLElement
  part.append(...blocks.map((block) => block.cloneNode(true)))
  if (part.firstElementChild instanceof HTMLElement) part.firstElementChild.style.marginTop = '0'
  return {
    article: new XMLSerializer().serializeToString(part),
    top: (blocks[0]?.getBoundingClientRect().top ?? start) - start,
  }
}

function draw(part: Part, { top, bottom }: Cut, { width, height, margin }: WordDocument['paper']) {
  const inside = width - 2 * margin
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}">
    <foreignObject x="${margin}" y="${margin}" width="${inside}" height="${bottom - top}">
      <div xmlns="http://www.w3.org/1999/xhtml" style="height: ${bottom - top}px; overflow: hidden">
        <style>${documentStyle}</style>
        <div style="margin-top: ${part.top - top}px">${part.article}</div>
      </div>
    </foreignObject>
  </svg>`
  return drawSvg(svg, width, height, '#ffffff')
}
