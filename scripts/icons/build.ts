/*
 * Draws the icon fonts anew and overwrites their ttf and woff2 files in public/static/fonts.
 */
import { writeFileSync } from 'node:fs'
import { buildIconFont, fontFile, iconFonts } from './iconFonts.ts'

for (const iconFont of iconFonts) {
  const { ttf, woff2 } = await buildIconFont(iconFont)
  writeFileSync(fontFile(iconFont, 'ttf'), ttf)
  writeFileSync(fontFile(iconFont, 'woff2'), woff2)
}
