/*
 * Runs the mind map page: a message from the app becomes a tree of topics, then boxes, then a
 * drawing in one SVG surface. The variables in showMindMap are the state that its functions share.
 * draw places the boxes and measures edges, which lookAtRoot, move and picture rely on, so it has
 * to run before them; place only puts view into the drawing's transform.
 */
import type { Text } from '../../../../src/texts.ts'
import { offerToApp, tellApp } from '../appCalls.ts'
import { dataUrl } from '../base64.ts'
import { languageOf } from '../language.ts'
import { showNote } from '../note.ts'
import { drawSvg } from '../picture.ts'
import { boxesOf, type Box } from './boxes.ts'
import { drawMap, make } from './drawing.ts'
import { arrange, edgesOf, everyBox, layouts, type Layout } from './layouts.ts'
import { letMove, type View } from './moving.ts'
import { themes, type Theme } from './themes.ts'
import { readTree, type Topic } from './tree.ts'
import { xmindFile } from './xmindFile.ts'

const margin = 20
/** Smaller than this, nobody can read it. */
const smallestReadable = 0.8

/** Draws the mind map that the app hands over. */
export function showMindMap() {
  const surface = make('svg', { class: 'map' })
  let topics: Topic | undefined
  let root: Box | undefined
  let edges = { left: 0, top: 0, right: 0, bottom: 0 }
  let drawing: SVGGElement | undefined
  let layout: Layout = 'right'
  let theme: Theme | undefined = themes[0]
  let view: View = { x: 0, y: 0, scale: 1 }
  let isMoved = false
  let screenSize = { width: innerWidth, height: innerHeight }

  offerToApp({ onMessage, switchLayout, switchTheme, exportPng, exportXmind })
  // The smallest scale is a function because it depends on the map and the screen: half of what
  // shows the whole map, and never more than 0.4.
  letMove(
    surface,
    () => view,
    move,
    () => Math.min(smallestReadable, wholeScale()) / 2,
  )
  addEventListener('resize', resized)
  // Repeated every 100 ms until the app's data comes, in case the first message isn't heard.
  const asking = setInterval(() => tellApp('mindmapReady'), 100)
  tellApp('mindmapReady')

  function onMessage(message?: { type?: unknown; data?: unknown }) {
    if (message?.type !== 'dataInit') return
    clearInterval(asking)
    topics = readTree(message.data)
    root = topics && boxesOf(topics)
    if (!root) return showNote(unreadable)
    surface.setAttribute('lang', languageOf(JSON.stringify(topics)))
    document.body.replaceChildren(surface)
    draw()
    lookAtRoot()
  }

  function switchLayout() {
    layout = after(layouts, layout)
    draw()
    lookAtRoot()
  }

  function switchTheme() {
    theme = theme && after(themes, theme)
    draw()
  }

  function draw() {
    if (!root || !theme) return
    arrange(root, layout)
    edges = edgesOf(everyBox(root))
    drawing = drawMap(root, layout, theme)
    document.body.style.background = theme.background
    surface.replaceChildren(drawing)
    place()
  }

  /** All of the map where it can be read then, else its beginning. */
  function lookAtRoot() {
    const { left, top, right, bottom } = edges
    // On a screen 390 wide, a map from -50 to 550 would need 350 / 600 = 0.58 to fit, so it gets
    // 0.8. At 480 it is then too wide to centre, and x is 20 + 40 = 60, which puts its left edge
    // at 20.
    const scale = Math.max(smallestReadable, wholeScale())
    // The 1 allows for rounding when the map just fits; room / 2 keeps the root's middle from
    // starting past the middle of the screen.
    const along = (start: number, end: number, room: number) =>
      (end - start) * scale <= room - 2 * margin + 1
        ? room / 2 - ((start + end) / 2) * scale
        : Math.min(room / 2, margin - start * scale)
    view = { x: along(left, right, innerWidth), y: along(top, bottom, innerHeight), scale }
    isMoved = false
    place()
  }

  /** What stood in the middle stays there. */
  function resized() {
    const { width, height } = screenSize
    screenSize = { width: innerWidth, height: innerHeight }
    // Only a map that the user hasn't moved is fitted anew.
    if (!isMoved) return lookAtRoot()
    const [x, y] = [view.x + (innerWidth - width) / 2, view.y + (innerHeight - height) / 2]
    move({ ...view, x, y })
  }

  /** At which all of the map is in sight. */
  function wholeScale() {
    const { left, top, right, bottom } = edges
    const [width, height] = [innerWidth - 2 * margin, innerHeight - 2 * margin]
    return Math.min(1, width / (right - left), height / (bottom - top))
  }

  /** Some of the map always stays in sight. */
  function move({ x, y, scale }: View) {
    // The map's right edge can't go further left than 80 px, nor its left edge nearer than 80 px
    // to the screen's right side; likewise up and down.
    const { left, top, right, bottom } = edges
    const rest = 4 * margin
    view = {
      x: Math.min(innerWidth - rest - left * scale, Math.max(rest - right * scale, x)),
      y: Math.min(innerHeight - rest - top * scale, Math.max(rest - bottom * scale, y)),
      scale,
    }
    isMoved = true
    place()
  }

  function place() {
    const { x, y, scale } = view
    drawing?.setAttribute('transform', `translate(${x} ${y}) scale(${scale})`)
  }

  async function exportPng() {
    // A failure reaches the app as null, so that it gets an answer either way.
    tellApp('export-png', await picture().catch(() => null))
  }

  async function picture() {
    if (!root || !theme) return null
    const { left, top, right, bottom } = edges
    // This leaves 40 units of ground on each side, whatever the zoom, as edges are in the map's
    // own units.
    const [width, height] = [right - left + 4 * margin, bottom - top + 4 * margin]
    const viewBox = [left - 2 * margin, top - 2 * margin, width, height].join(' ')
    // Appending the drawing on the surface would take it off the screen, so the picture gets a new
    // one.
    const svg = make('svg', { viewBox, width, height, lang: surface.getAttribute('lang') ?? '' }, [
      drawMap(root, layout, theme),
    ])
    const text = new XMLSerializer().serializeToString(svg)
    return (await drawSvg(text, width, height, theme.background)).toDataURL('image/png')
  }

  async function exportXmind() {
    const file = topics && dataUrl('application/vnd.xmind.workbook', xmindFile(topics))
    tellApp('export-xmind', (await file?.catch(() => null)) ?? null)
  }
}

function after<Item>(items: readonly Item[], item: Item): Item {
  // The last item is followed by the first: after 'down', 3 % 3 leads back to 'right'.
  return items[(items.indexOf(item) + 1) % items.length] ?? item
}

const unreadable: Text = [
  '无法显示这张思维导图',
  '無法顯示這張心智圖',
  'This mind map can’t be shown',
  'このマインドマップは表示できません',
]
