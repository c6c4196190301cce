import type { Topic } from './tree.ts'

/** A topic as it is drawn: its text in lines, and its place once it has one. */
export interface Box {
  lines: string[]
  /** 0 is the root. */
  level: number
  /** The branch of the root that it belongs to; they have colours of their own. */
  branch: number
  look: Look
  width: number
  height: number
  x: number
  y: number
  children: Box[]
}

interface Look {
  fontSize: number
  fontWeight: number
  lineHeight: number
  /** Of the text. */
  maxWidth: number
  padding: [x: number, y: number]
}

export const fontFamily = 'system-ui, sans-serif'

const looks: [root: Look, branch: Look, twig: Look] = [
  { fontSize: 18, fontWeight: 600, lineHeight: 26, maxWidth: 200, padding: [18, 12] },
  { fontSize: 15, fontWeight: 600, lineHeight: 22, maxWidth: 200, padding: [12, 7] },
  { fontSize: 14, fontWeight: 400, lineHeight: 20, maxWidth: 240, padding: [8, 4] },
]

export function boxesOf(root: Topic): Box {
  const pen = document.createElement('canvas').getContext('2d')
  const rulers = looks.map(({ fontSize, fontWeight }) => {
    const font = `${fontWeight} ${fontSize}px ${fontFamily}`
    return ruler((text) => {
      if (!pen) return text.length * fontSize
      pen.font = font
      return pen.measureText(text).width
    })
  })
  return boxOf(root, 0, 0)

  function boxOf({ text, children }: Topic, level: number, branch: number): Box {
    const kind = Math.min(level, 2)
    const look = looks[kind] ?? looks[2]
    const widthOf = rulers[kind] ?? (() => 0)
    const lines = inLines(text, look.maxWidth, widthOf)
    const [x, y] = look.padding
    return {
      lines: lines.map((line) => line.text.trim()),
      level,
      branch,
      look,
      width: Math.ceil(Math.max(16, ...lines.map(({ width }) => width))) + 2 * x,
      height: lines.length * look.lineHeight + 2 * y,
      x: 0,
      y: 0,
      children: children.map((child, index) => boxOf(child, level + 1, level ? branch : index)),
    }
  }
}

/** Measuring is slow, and the same words come again and again. */
function ruler(measure: (text: string) => number) {
  const known = new Map<string, number>()
  return (text: string) => {
    const width = known.get(text) ?? measure(text)
    known.set(text, width)
    return width
  }
}

interface Line {
  text: string
  width: number
}

const words = new Intl.Segmenter(undefined, { granularity: 'word' })
const letters = new Intl.Segmenter()

/** In characters. Nobody reads more in a box, and browsers would take minutes to find its words. */
const mostShown = 10_000

/** Breaks between words; punctuation stays with the word before it. */
function inLines(text: string, maxWidth: number, widthOf: (part: string) => number): Line[] {
  const lines: Line[] = []
  const shown = text.slice(0, mostShown)
  for (const paragraph of shown.split('\n').flatMap((part) => part.trim() || [])) {
    let line: Line = { text: '', width: 0 }
    const add = (part: string) => {
      line = { text: line.text + part, width: line.width + widthOf(part) }
    }
    const fits = (part: string) => line.width + widthOf(part) <= maxWidth
    const breakLine = () => {
      if (line.text) lines.push(line)
      line = { text: '', width: 0 }
    }
    for (const { segment, isWordLike } of words.segment(paragraph)) {
      const isBound = !isWordLike && !/^[\p{Ps}\p{Pi}]/u.test(segment) && line.width <= maxWidth
      if (fits(segment) || (isBound && line.text)) {
        add(segment)
        continue
      }
      breakLine()
      for (const { segment: letter } of letters.segment(segment)) {
        if (!fits(letter)) breakLine()
        add(letter)
      }
    }
    breakLine()
  }
  return lines.length > 0 ? lines : [{ text: '', width: 0 }]
}
