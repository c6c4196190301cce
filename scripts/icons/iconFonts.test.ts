/*
 * Checks the font files in the repository against the icon tables and drawings, so that neither
 * changes without the other. The last test pins some characters, since text drawn with them would
 * otherwise show another icon.
 */
import fontEditor from 'fonteditor-core'
import { readFileSync } from 'node:fs'
import { expect, test } from 'vitest'
import { buildIconFont, fontFile, iconFonts } from './iconFonts.ts'

test.each(iconFonts)('$file draws every icon of its table', (iconFont) => {
  const font = fontEditor.Font.create(readFileSync(fontFile(iconFont, 'ttf')), { type: 'ttf' })
  const { cmap, glyf } = font.get()
  // A character that the font lacks falls back to glyph 0, which has no contours, so it counts as
  // blank too.
  const blank = Object.entries(iconFont.characters).filter(
    ([, character]) => !glyf[cmap[character.charCodeAt(0)] ?? 0]?.contours.length,
  )
  expect(blank).toEqual([])
})

test.each(iconFonts)('$file is what its drawings give', async (iconFont) => {
  const { ttf, woff2 } = await buildIconFont(iconFont)
  expect(ttf.equals(readFileSync(fontFile(iconFont, 'ttf'))), 'run "npm run icons"').toBe(true)
  expect(woff2.equals(readFileSync(fontFile(iconFont, 'woff2')))).toBe(true)
})

test('icons keep the characters that the app has always drawn them with', () => {
  // Relies on the order of iconFonts: the app's font first, then the design icons.
  const [app, design] = iconFonts.map(({ characters }) => characters)
  expect(app).toMatchObject({
    close1: '\uE601',
    'wode-xuanzhong': '\uE734',
    xiangzuo: '\uE745',
    'pushpin-line': '\uE867',
  })
  expect(design).toMatchObject({
    duquwenjian: '\uE795',
    xiangzuo: '\uE7AE',
    shouji: '\uE7FB',
    shoujidenglu: '\uE7FB',
    tingzhihuida: '\uE801',
  })
})
