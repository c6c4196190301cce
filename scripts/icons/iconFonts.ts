/*
 * Defines the app's two icon fonts and builds each from SVG drawings. buildIconFont goes from an
 * icon's name to its drawing, outlines each drawing once, collects the characters that show it and
 * hands the glyphs to writeFont. The result is returned, not saved: the caller decides whether to
 * write or compare it.
 */
import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { iconGlyphMap } from '../../src/components/voxiny-icon/iconGlyphMap.ts'
import { designIconGlyphs } from '../../src/components/voxiny-icons/designIconGlyphs.ts'
import { appIcons } from './appIcons.ts'
import { designIcons } from './designIcons.ts'
import { type Glyph, writeFont } from './font.ts'
import { outlineDrawing } from './outline.ts'

interface IconFont {
  family: string
  /** The name of its files, without their extension. */
  file: string
  characters: Record<string, string>
  /**
   * The SVG's name by icon, needed only where it differs from the icon's own name.
   */
  drawings: Record<string, string>
}

export const iconFonts: IconFont[] = [
  { family: 'voxiny', file: 'voxiny', characters: iconGlyphMap, drawings: appIcons },
  {
    family: 'voxiny-design-icons',
    file: 'iconfont',
    characters: designIconGlyphs,
    drawings: designIcons,
  },
]

export function fontFile({ file }: IconFont, format: 'ttf' | 'woff2') {
  return join(import.meta.dirname, '../../public/static/fonts', `${file}.${format}`)
}

/** Icons with the same drawing share a glyph. */
export function buildIconFont({ family, characters, drawings }: IconFont) {
  const glyphs = new Map<string, Glyph>()
  for (const [icon, character] of Object.entries(characters)) {
    const drawing = drawings[icon] ?? icon
    const glyph = glyphs.get(drawing) ?? { contours: outline(drawing), codePoints: new Set() }
    glyph.codePoints.add(character.charCodeAt(0))
    glyphs.set(drawing, glyph)
  }
  // A Map keeps the order of insertion, so the glyphs follow the order of the character table.
  return writeFont(family, [...glyphs.values()])
}

function outline(drawing: string) {
  return outlineDrawing(
    readFileSync(join(import.meta.dirname, 'drawings', `${drawing}.svg`), 'utf8'),
  )
}
