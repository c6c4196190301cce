/*
 * Turns boxes that already have their places into SVG elements. drawMap makes a curve from each
 * box to each of its children and puts these before the boxes, since SVG paints later elements
 * over earlier ones. Colours and font go in as attributes, so the drawing needs no style sheet.
 */
import { fontFamily, type Box } from './boxes.ts'
import { everyBox, type Layout } from './layouts.ts'
import type { Theme } from './themes.ts'

const svgNamespace = 'http://www.w3.org/2000/svg'

/** Draws the map with all that it needs, so that the drawing can stand alone in a picture. */
export function drawMap(root: Box, layout: Layout, theme: Theme): SVGGElement {
  const boxes = everyBox(root)
  const lines = boxes.flatMap((box) => box.children.map((child) => line(box, child, layout, theme)))
  return make('g', { 'font-family': fontFamily }, [
    ...lines,
    ...boxes.map((box) => drawBox(box, theme)),
  ])
}

function line(from: Box, to: Box, layout: Layout, theme: Theme) {
  const stroke = colourOf(to, theme)
  const width = to.level === 1 ? 2 : 1.5
  return make('path', { d: way(from, to, layout), fill: 'none', stroke, 'stroke-width': width })
}

function way(from: Box, to: Box, layout: Layout) {
  if (layout === 'down') {
    const [x1, y1] = [from.x + from.width / 2, from.y + from.height]
    const [x2, y2] = [to.x + to.width / 2, to.y]
    // Both control points lie at half the height, so the curve leaves and arrives upright: from 0
    // 0 to 100 40 it is M0 0C0 20 100 20 100 40.
    const middle = (y1 + y2) / 2
    return `M${x1} ${y1}C${x1} ${middle} ${x2} ${middle} ${x2} ${y2}`
  }
  // With both sides in use, a child on the left is joined from the owner's left edge to its own
  // right edge.
  const isRight = to.x > from.x
  const [x1, y1] = [isRight ? from.x + from.width : from.x, from.y + from.height / 2]
  const [x2, y2] = [isRight ? to.x : to.x + to.width, to.y + to.height / 2]
  const middle = (x1 + x2) / 2
  return `M${x1} ${y1}C${middle} ${y1} ${middle} ${y2} ${x2} ${y2}`
}

function drawBox(box: Box, theme: Theme) {
  const { x, y, width, height, level, lines, look } = box
  const colour = colourOf(box, theme)
  const opacity = [1, 0.16][level] ?? 0.06
  const place = { x, y, width, height, rx: level === 0 ? 14 : 8 }
  // The middle of the first line, as the text is centred on its y: for a box of level 2 at y 0 it
  // is 4 + 20 / 2 = 14, and the next line is at 34.
  const top = y + look.padding[1] + look.lineHeight / 2
  return make('g', {}, [
    // The lines end at the box, also where its ground lets them shine through.
    make('rect', { ...place, fill: theme.background }),
    make('rect', { ...place, fill: colour, 'fill-opacity': opacity }),
    make(
      'text',
      {
        fill: level === 0 ? theme.rootText : theme.text,
        'font-size': look.fontSize,
        'font-weight': look.fontWeight,
      },
      lines.map((text, index) => {
        const start = { x: x + look.padding[0], y: top + index * look.lineHeight }
        // In Safari, a line doesn't take it from the text around it.
        const tspan = make('tspan', { ...start, 'dominant-baseline': 'central' })
        tspan.textContent = text
        return tspan
      }),
    ),
  ])
}

function colourOf({ level, branch }: Box, { root, branches }: Theme): string {
  // Past the last colour they start again: with six of them, branch 7, counted from 0, takes the
  // second one.
  return (level > 0 && branches[branch % branches.length]) || root
}

export function make<Name extends keyof SVGElementTagNameMap>(
  name: Name,
  attributes: Record<string, string | number>,
  children: Element[] = [],
): SVGElementTagNameMap[Name] {
  const element = document.createElementNS(svgNamespace, name)
  for (const [key, value] of Object.entries(attributes)) element.setAttribute(key, String(value))
  element.append(...children)
  return element
}
