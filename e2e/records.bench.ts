import { afterAll } from 'vitest'
import { startApp } from './app.ts'
import { printFigure } from './printFigure.ts'

const records = Array.from({ length: 10_000 }, (_, index) => ({
  public_id: `aud_${index}`,
  share_id: `example-${index}`,
  source: 'example',
  file_name: `Interview ${index} about the plans for the third quarter`,
  created_at: new Date(Date.now() - index * 3_600_000).toISOString(),
  duration: 3000 + index,
  list_status: 'success',
  ai_topics: ['The release is set for September', 'Both plans stay', 'Another look next week'],
}))

// Its service worker would answer before the records can be put in.
const app = await startApp({ startsAgain: true, serviceWorkers: 'block' })
afterAll(() => app.stop())
await app.phone.route('**/api/example-audio-list', (route) =>
  route.fulfill({ json: { code: 200, message: '', data: { list: records } } }),
)
const page = await app.openPage()
await page.locator('.record-file-card').first().waitFor()

const processor = await app.phone.newCDPSession(page)
// The time that the thread had the processor: other programs don't count.
await processor.send('Performance.enable', { timeDomain: 'threadTicks' })
await processor.send('Emulation.setCPUThrottlingRate', { rate: 4 })

/** Script, styles and layout so far, in ms. */
async function work(): Promise<number> {
  const { metrics } = await processor.send('Performance.getMetrics')
  return metrics
    .filter(({ name }) => /^(Script|Layout|RecalcStyle)Duration$/.test(name))
    .reduce((sum, { value }) => sum + value * 1000, 0)
}

const scroller = `document.querySelector('.workspace-collection .scroller')`

/** A quick swipe moves the list by 60 px a frame. */
const scrollOn = `new Promise((done) => {
  ${scroller}.scrollTop += 60
  requestAnimationFrame(() => requestAnimationFrame(done))
})`

async function swipe(frames: number): Promise<number[]> {
  await page.evaluate(`${scroller}.scrollTop = 200000`)
  await page.waitForTimeout(500)
  const times: number[] = []
  while (times.length < frames) {
    const before = await work()
    await processor.send('Runtime.evaluate', { expression: scrollOn, awaitPromise: true })
    times.push((await work()) - before)
  }
  return times
}

const rounds = [await swipe(200), await swipe(200), await swipe(200)]

/** Each at its best: what differs between rounds is the browser tidying up, or other programs. */
const steps =
  rounds[0]?.map((_, frame) => Math.min(...rounds.map((times) => times[frame] ?? 0))) ?? []

printFigure(
  'a frame of a quick scroll through 10,000 records; "max" should fit into 16.7 ms',
  steps,
)
