import { drawSvg } from '../picture.ts'
import { documentStyle } from './style.ts'
import type { WordDocument } from './wordDocument.ts'

/** Draws the document as it stands on paper: a picture for each sheet. */
export async function drawSheets(source: WordDocument): Promise<HTMLCanvasElement[]> {
  const { width, height, margin } = source.paper
  const paper = layOut(source)
  try {
    const text = new XMLSerializer().serializeToString(paper.article)
    const sheets: HTMLCanvasElement[] = []
    for (const { top, bottom } of cutIntoSheets(paper.article, height - 2 * margin)) {
      sheets.push(await draw(text, { width, height, margin, top, bottom }))
    }
    return sheets
  } finally {
    paper.remove()
  }
}

/** Draws the whole document as one picture. */
export async function drawWhole(source: WordDocument): Promise<HTMLCanvasElement> {
  const { width, margin } = source.paper
  const paper = layOut(source)
  try {
    const text = new XMLSerializer().serializeToString(paper.article)
    const bottom = Math.ceil(paper.article.getBoundingClientRect().height)
    return await draw(text, { width, height: bottom + 2 * margin, margin, top: 0, bottom })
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

function draw(article: string, part: Cut & { width: number; height: number; margin: number }) {
  const { width, height, margin, top, bottom } = part
  const inside = width - 2 * margin
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}">
    <foreignObject x="${margin}" y="${margin}" width="${inside}" height="${bottom - top}">
      <div xmlns="http://www.w3.org/1999/xhtml" style="height: ${bottom - top}px; overflow: hidden">
        <style>${documentStyle}</style>
        <div style="margin-top: ${-top}px">${article}</div>
      </div>
    </foreignObject>
  </svg>`
  return drawSvg(svg, width, height, '#ffffff')
}
