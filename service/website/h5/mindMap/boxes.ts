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
  return boxOf(root, 0, 0)

  function boxOf({ text, children }: Topic, level: number, branch: number): Box {
    const look = looks[Math.min(level, 2)] ?? looks[2]
    if (pen) pen.font = `${look.fontWeight} ${look.fontSize}px ${fontFamily}`
    const widthOf = (line: string) => pen?.measureText(line).width ?? line.length * look.fontSize
    const lines = inLines(text, look.maxWidth, widthOf)
    const [x, y] = look.padding
    return {
      lines,
      level,
      branch,
      look,
      width: Math.ceil(Math.max(16, ...lines.map(widthOf))) + 2 * x,
      height: lines.length * look.lineHeight + 2 * y,
      x: 0,
      y: 0,
      children: children.map((child, index) => boxOf(child, level + 1, level ? branch : index)),
    }
  }
}

const words = new Intl.Segmenter(undefined, { granularity: 'word' })
const letters = new Intl.Segmenter()

/** Breaks between words; punctuation stays with the word before it. */
function inLines(text: string, maxWidth: number, widthOf: (line: string) => number): string[] {
  const lines: string[] = []
  for (const paragraph of text.split(/\s*\n\s*/)) {
    let line = ''
    for (const { segment, isWordLike } of words.segment(paragraph)) {
      const isOpening = /^[\p{Ps}\p{Pi}]/u.test(segment)
      if (widthOf(line + segment.trimEnd()) <= maxWidth || (!isWordLike && !isOpening && line)) {
        line += segment
        continue
      }
      if (line) lines.push(line.trim())
      line = ''
      for (const { segment: letter } of letters.segment(segment)) {
        if (line && widthOf(line + letter) > maxWidth) {
          lines.push(line)
          line = ''
        }
        line += letter
      }
    }
    lines.push(line.trim())
  }
  return lines
}
