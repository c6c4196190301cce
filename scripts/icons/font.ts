/*
 * Writes glyphs as a font, in ttf and woff2 from the same font object. The contours become
 * TrueType points with whole coordinates, and every glyph is one em wide. The metrics and the
 * fixed dates are set over those of an empty font, so nothing here depends on the time of the
 * build.
 */
import fontEditor, { type TTF } from 'fonteditor-core'
import type { Contour } from './curves.ts'
import { em } from './outline.ts'

export interface Glyph {
  contours: Contour[]
  codePoints: Set<number>
}

/** Always the same, so that the same glyphs give the same file. */
const created = Date.UTC(2026, 0, 1)

/** The first glyph of every font stands for the characters that it lacks. */
const missing: TTF.Glyph = {
  name: '.notdef',
  unicode: [],
  contours: [],
  advanceWidth: em.size,
  leftSideBearing: 0,
  xMin: 0,
  xMax: 0,
  yMin: 0,
  yMax: 0,
}

export async function writeFont(family: string, glyphs: Glyph[]) {
  const font = fontEditor.Font.create()
  const { ascent, size } = em
  // Zero or negative, as it is measured upwards from the baseline: an ascent of 850 in an em of
  // 1000 would give -150. usWinDescent counts downwards, hence its changed sign.
  const descent = ascent - size
  const empty = font.get()
  // The "post" table in format 3 stores no glyph names, which is why toFontGlyph can leave them
  // empty.
  font.set({
    ...empty,
    head: { ...empty.head, unitsPerEm: size, created, modified: created },
    hhea: { ...empty.hhea, ascent, descent, lineGap: 0 },
    'OS/2': {
      ...empty['OS/2'],
      sTypoAscender: ascent,
      sTypoDescender: descent,
      sTypoLineGap: 0,
      usWinAscent: ascent,
      usWinDescent: -descent,
    },
    post: { ...empty.post, format: 3 },
    name: {
      fontFamily: family,
      fontSubFamily: 'Regular',
      uniqueSubFamily: family,
      fullName: family,
      postScriptName: family,
      version: 'Version 1.0',
      copyright: 'Includes Tabler Icons, Copyright (c) Paweł Kuna, MIT License',
    },
    glyf: [missing, ...glyphs.map(toFontGlyph)],
  })
  // The woff2 writer runs on WebAssembly, which has to be loaded before the first write.
  await fontEditor.woff2.init()
  const write = (type: 'ttf' | 'woff2') => font.write({ type, toBuffer: true }) as Buffer
  return { ttf: write('ttf'), woff2: write('woff2') }
}

function toFontGlyph({ contours, codePoints }: Glyph): TTF.Glyph {
  const points = contours.map(toPoints)
  const xs = points.flat().map(({ x }) => x)
  const ys = points.flat().map(({ y }) => y)
  const xMin = Math.min(...xs)
  return {
    name: '',
    unicode: [...codePoints],
    contours: points,
    advanceWidth: em.size,
    leftSideBearing: xMin,
    xMin,
    xMax: Math.max(...xs),
    yMin: Math.min(...ys),
    yMax: Math.max(...ys),
  }
}

/**
 * A curve gives its control point and then its end, a line only its end. The start needs no point,
 * because the contour's last end is the same place.
 */
function toPoints(contour: Contour): TTF.Contour {
  return contour.flatMap(({ control, end }) => [
    ...(control ? [{ x: Math.round(control.x), y: Math.round(control.y), onCurve: false }] : []),
    { x: Math.round(end.x), y: Math.round(end.y), onCurve: true },
  ])
}
