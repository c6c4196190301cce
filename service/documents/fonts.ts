import { create, type Font } from 'fontkit'
import { readFileSync } from 'node:fs'
import { createRequire } from 'node:module'
import { dirname, join } from 'node:path'
import type { Piece } from './block.ts'
import { languageOfText } from './languageOfText.ts'

const { resolve } = createRequire(import.meta.url)

/** The families that are tried for each sign. */
const families = {
  sc: ['@embedpdf/fonts-sc', 'NotoSansHans', 'otf'],
  tc: ['@embedpdf/fonts-tc', 'NotoSansHant', 'otf'],
  jp: ['@embedpdf/fonts-jp', 'NotoSansJP', 'otf'],
  kr: ['@embedpdf/fonts-kr', 'NotoSansKR', 'otf'],
  latin: ['@embedpdf/fonts-latin', 'NotoSans', 'ttf'],
} as const
type Family = keyof typeof families

const familyOf: Record<string, Family> = { 'ja-JP': 'jp', 'zh-TW': 'tc', ko: 'kr', 'zh-CN': 'sc' }

const fonts = new Map<string, Font>()

/** Where the file of a font lies, by its name here, such as "jp-Bold". */
export function fontFile(name: string) {
  const [family = '', weight] = name.split('-')
  const [folder, start, ending] = families[family as Family]
  return join(dirname(resolve(folder)), `../fonts/${start}-${weight}.${ending}`)
}

/**
 * What is drawn for a sign that no font has. Of a letter, people see at least that something stands there;
 * emoji are left out.
 */
function standInFor(sign: string) {
  if (/[✔☑✅]/u.test(sign)) return '✓'
  if (/[✖✗✘☒❌]/u.test(sign)) return '×'
  const isEmoji = /[\p{Extended_Pictographic}\p{Emoji_Component}]/u.test(sign)
  const isLetter = /[\p{L}\p{N}\p{P}\p{S}]/u.test(sign) && !isEmoji
  return isLetter || sign === '☐' ? '□' : ''
}

/** Cuts a text wherever another font has to go on. */
export function inFonts({ text, isBold }: Piece, usual: string) {
  const first = familyOf[languageOfText(text, usual)] ?? 'latin'
  const order = [first, ...Object.keys(families).filter((family) => family !== first)]
  const names = order.map((family) => `${family}-${isBold ? 'Bold' : 'Regular'}`)
  const runs: { font: string; text: string }[] = []
  const fontWith = (sign: string) => names.find((name) => hasSign(name, sign))
  for (const written of text.normalize('NFC').replace(/\t/g, '    ')) {
    const last = runs.at(-1)
    const isBlank = written === ' ' || written === '\n'
    const own = isBlank ? (last?.font ?? names[0]) : fontWith(written)
    const sign = own ? written : standInFor(written)
    const font = own ?? (sign && fontWith(sign))
    if (!font) continue
    if (last?.font === font) last.text += sign
    else runs.push({ font, text: sign })
  }
  return runs
}

function hasSign(name: string, sign: string) {
  const font = fonts.get(name) ?? (create(readFileSync(fontFile(name))) as Font)
  fonts.set(name, font)
  return font.hasGlyphForCodePoint(sign.codePointAt(0) ?? 0)
}
