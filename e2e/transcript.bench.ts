import { afterAll, bench } from 'vitest'
import { startApp } from './app.ts'
import { signInByEmail } from './signIn.ts'

const words = 'is when we all meet again next week, maybe'.split(' ')

/** Three seconds of speech, as the service tells of them. */
function sentence(id: number) {
  const begintime = id * 3000
  const heard = [`${id}`, ...words].map((text, index) => {
    const begin = begintime + index * 250
    return { text, punctuation: '', begintime: begin, endtime: begin + 250 }
  })
  const text = `${id} ${words.join(' ')}`
  return { sentenceid: id, speakerid: 0, begintime, endtime: begintime + 2900, text, words: heard }
}

const app = await startApp({ startsAgain: true, serviceWorkers: 'block' })
afterAll(() => app.stop())
// The samples are short. This one has five hours and 6,000 sentences.
await app.phone.route('**/api/transcript/*?*', async (route) => {
  const offset = Number(new URL(route.request().url()).searchParams.get('offset'))
  const count = Math.min(100, 6000 - offset)
  const sentences = Array.from({ length: count }, (_, index) => sentence(offset + index))
  const data = { audio_id: 1, transcript_status: 'success', transcripts: { text: '', sentences } }
  await route.fulfill({ json: { code: 200, message: '', data } })
})

const page = await app.openPage()
await page.getByRole('button', { name: 'Login' }).first().click()
await signInByEmail(app, page, 'lena@example.com')
await page.getByText('Planning the summer market').first().waitFor()
await page.close()

/** The times from the tap on the tab until the first sentences and until all can be searched, in ms. */
async function open(): Promise<[number, number]> {
  const visit = await app.openPage()
  await visit.getByText('Planning the summer market').first().click()
  const tab = visit.getByRole('tab', { name: 'Transcript' })
  await tab.waitFor()
  // The record has come.
  await visit.locator('.detail').getByText('00:00:33').first().waitFor()
  const processor = await app.phone.newCDPSession(visit)
  await processor.send('Emulation.setCPUThrottlingRate', { rate: 4 })
  const loaded = visit.waitForResponse(/api\/transcript\/.*offset=5900/)
  const first = await tab.evaluate(async (element: HTMLElement) => {
    const start = performance.now()
    element.click()
    while (!document.querySelector('.content-text')) await new Promise(requestAnimationFrame)
    // The frame that has them is drawn by then.
    await new Promise((resolve) => setTimeout(resolve))
    return performance.now() - start
  })
  const start = performance.now()
  await loaded
  const rest = first + performance.now() - start
  await visit.close()
  return [first, rest]
}

const visits = [await open(), await open(), await open()]

const cases = [
  ['the first sentences of five hours stand after the tap on their tab; below 700 ms', 0],
  ['the last ones are there', 1],
] as const

for (const [name, which] of cases) {
  let clock = 0
  let step = 0
  bench(
    `${name}, on a phone four times slower`,
    () => void (clock += visits[step++ % visits.length]?.[which] ?? 0),
    {
      now: () => clock,
      iterations: visits.length,
      time: 0,
      warmupIterations: 0,
      warmupTime: 0,
    },
  )
}
