import { existsSync, mkdirSync, readdirSync, readFileSync, writeFileSync } from 'node:fs'
import { basename, dirname, join } from 'node:path'
import { chromium, type Locator } from 'playwright'
import UPNG from 'upng-js'
import { findChromium } from '../chromium.mjs'

const home = join(import.meta.dirname, '../..')

/** Where the drawings of each folder go: some come with the app, others from the service. */
const folders = { drawings: 'public/static', hosted: 'service/images' }

/** Pictures that the app names as photos, too, and those that it names only so. */
const alsoPhotos = /^(photo-1|share)$/
const onlyPhotos = /^(floating\/android|android|qa|image\/shili)\//

const browser = await chromium.launch({ executablePath: findChromium() })
const page = await browser.newPage({ deviceScaleFactor: 3 })

for (const [folder, pictures] of Object.entries(folders)) {
  const drawings = join(import.meta.dirname, folder)
  for (const file of readdirSync(drawings, { recursive: true, encoding: 'utf8' })) {
    if (!file.endsWith('.svg')) continue
    const name = file.slice(0, -'.svg'.length)
    for (const [shown, drawing] of Object.entries(readDrawings(join(drawings, name)))) {
      await draw(drawing, join(home, pictures, dirname(name), shown), name)
    }
  }
}

await browser.close()

/** By file name. With a file of texts beside it, a drawing makes a picture for each name in there. */
function readDrawings(path: string): Record<string, string> {
  const drawing = readFileSync(`${path}.svg`, 'utf8')
  if (!existsSync(`${path}.json`)) return { [basename(path)]: drawing }
  const pictures: Record<string, Record<string, string>> = JSON.parse(
    readFileSync(`${path}.json`, 'utf8'),
  )
  return Object.fromEntries(
    Object.entries(pictures).map(([picture, texts]) => [
      picture,
      drawing.replace(/\{(\w+)\}/g, (_, name: string) => texts[name] ?? ''),
    ]),
  )
}

async function draw(drawing: string, path: string, name: string) {
  mkdirSync(dirname(path), { recursive: true })
  await page.setContent(drawing)
  const shown = page.locator('svg')
  const isPhoto = onlyPhotos.test(name)
  if (!isPhoto) writeFileSync(`${path}.png`, await smallPng(shown))
  if (isPhoto || alsoPhotos.test(name)) await shown.screenshot({ path: `${path}.jpg`, quality: 85 })
}

/** 256 colours are enough for these pictures, and make them a third of their size. */
async function smallPng(drawing: Locator) {
  const png = await drawing.screenshot({ omitBackground: true })
  const full = UPNG.decode(new Uint8Array(png).buffer)
  return Buffer.from(UPNG.encode(UPNG.toRGBA8(full), full.width, full.height, 256))
}
