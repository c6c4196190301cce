import { mkdirSync, readdirSync, readFileSync, writeFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { chromium, type Locator } from 'playwright'
import UPNG from 'upng-js'
import { findChromium } from '../chromium.mjs'

const drawings = join(import.meta.dirname, 'drawings')
const pictures = join(import.meta.dirname, '../../public/static')

/** Pictures that the app also names as photos. */
const photos = ['photo-1.svg']

const browser = await chromium.launch({ executablePath: findChromium() })
const page = await browser.newPage({ deviceScaleFactor: 3 })

for (const file of readdirSync(drawings, { recursive: true, encoding: 'utf8' })) {
  if (!file.endsWith('.svg')) continue
  const path = join(pictures, file.slice(0, -'.svg'.length))
  mkdirSync(dirname(path), { recursive: true })
  await page.setContent(readFileSync(join(drawings, file), 'utf8'))
  const drawing = page.locator('svg')
  writeFileSync(`${path}.png`, await smallPng(drawing))
  if (photos.includes(file)) await drawing.screenshot({ path: `${path}.jpg`, quality: 85 })
}

await browser.close()

/** 256 colours are enough for these pictures, and make them a third of their size. */
async function smallPng(drawing: Locator) {
  const png = await drawing.screenshot({ omitBackground: true })
  const full = UPNG.decode(new Uint8Array(png).buffer)
  return Buffer.from(UPNG.encode(UPNG.toRGBA8(full), full.width, full.height, 256))
}
