/*
 * Measures the time from a reload until the first record card shows, with the processor slowed to
 * a quarter. The first visit stays outside the measurement.
 */
import { afterAll, bench } from 'vitest'
import { startApp } from './app.ts'

const app = await startApp({ startsAgain: true })
afterAll(() => app.stop())

const page = await app.openPage()
await page.locator('.record-file-card').first().waitFor()
const processor = await app.phone.newCDPSession(page)
await processor.send('Emulation.setCPUThrottlingRate', { rate: 4 })

bench(
  'the records of the home page show, on a phone four times slower than this machine',
  async () => {
    // Returns once the new page has replaced the old one, so the old cards can't end the wait
    // below, and the load event isn't waited for.
    await page.reload({ waitUntil: 'commit' })
    await page.locator('.record-file-card').first().waitFor()
  },
  { iterations: 10, time: 0 },
)
