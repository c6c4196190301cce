/*
 * Measures how soon the page first paints on a slowed processor: it builds if needed, reloads one
 * page several times, and prints the median and the slowest time.
 */
import { buildWhenChanged } from '../scripts/build.mjs'
import { startApp } from './app.ts'

/** A mid-range phone is about four times slower than a desktop processor. */
const slowdown = 4
const starts = 9

await buildWhenChanged()
const app = await startApp()
const page = await app.openPage()
const processor = await app.phone.newCDPSession(page)
await processor.send('Emulation.setCPUThrottlingRate', { rate: slowdown })

const times: number[] = []
for (let start = 0; start < starts; start++) {
  await page.reload()
  const painted = page.waitForFunction(
    () => performance.getEntriesByName('first-contentful-paint')[0],
  )
  const { startTime } = await (await painted).evaluate((entry) => entry ?? { startTime: NaN })
  times.push(Math.round(startTime))
}
await app.stop()

// Without the comparison, numbers sort as text, and 1000 would come before 900.
times.sort((a, b) => a - b)
// Of nine sorted times, index 4 is the middle one.
console.log(
  `Home page shown: ${times[Math.floor(starts / 2)]} ms (slowest of ${starts}: ${times.at(-1)} ms)`,
)
