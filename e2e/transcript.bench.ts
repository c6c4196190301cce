import type { Page } from 'playwright'
import { afterAll } from 'vitest'
import { startApp } from './app.ts'
import { workPerFrame } from './frameWork.ts'
import { printFigure } from './printFigure.ts'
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
await app.phone.route('**/api/audio-detail/*', async (route) => {
  const response = await route.fetch()
  const answer = await response.json()
  answer.data.duration = 18_000
  await route.fulfill({ response, json: answer })
})

const page = await app.openPage()
await page.getByRole('button', { name: 'Login' }).first().click()
await signInByEmail(app, page, 'lena@example.com')
await page.getByText('Planning the summer market').first().waitFor()
await page.close()

async function openRecord(): Promise<Page> {
  const visit = await app.openPage()
  await visit.getByText('Planning the summer market').first().click()
  await visit.getByRole('tab', { name: 'Transcript' }).waitFor()
  // The record has come.
  await visit.locator('.detail').getByText('05:00:00').first().waitFor()
  return visit
}

/** The times from the tap on the tab until the first sentences and until all can be searched, in ms. */
async function open(): Promise<[number, number]> {
  const visit = await openRecord()
  const processor = await app.phone.newCDPSession(visit)
  await processor.send('Emulation.setCPUThrottlingRate', { rate: 4 })
  const loaded = visit.waitForResponse(/api\/transcript\/.*offset=5900/)
  const tab = visit.getByRole('tab', { name: 'Transcript' })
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

const transcript = await openRecord()
const loaded = transcript.waitForResponse(/api\/transcript\/.*offset=5900/)
await transcript.getByRole('tab', { name: 'Transcript' }).click()
await loaded

/** As fast as a finger can throw the list: a sentence or two come into view with each frame. */
function scroll(): Promise<void> {
  return transcript.locator('.detail-transliteration .scroller').evaluate(async (list) => {
    for (let top = 100_000; top < 130_000; top += 150) {
      list.scrollTo({ top })
      await new Promise(requestAnimationFrame)
      // The frame is drawn.
      await new Promise((resolve) => setTimeout(resolve))
    }
  })
}

/** Each frame at its best: what differs between rounds is the browser tidying up, or other programs. */
async function scrollThrice(): Promise<number[]> {
  const [first = [], ...others] = [
    await workPerFrame(transcript, scroll),
    await workPerFrame(transcript, scroll),
    await workPerFrame(transcript, scroll),
  ]
  return first.map((work, index) => Math.min(work, ...others.map((round) => round[index] ?? work)))
}

const play = () => transcript.waitForTimeout(10_000)

async function search() {
  const field = transcript.getByRole('search').getByRole('textbox').first()
  await field.pressSequentially('next week', { delay: 200 })
}

/** In MB, after the browser has tidied up. */
async function memory(): Promise<number> {
  const browser = await app.phone.newCDPSession(transcript)
  await browser.send('Performance.enable')
  await browser.send('HeapProfiler.collectGarbage')
  const { metrics } = await browser.send('Performance.getMetrics')
  await browser.detach()
  return (metrics.find(({ name }) => name === 'JSHeapUsedSize')?.value ?? 0) / 2 ** 20
}

// What runs for the first time is slower.
await scroll()
const scrolling = await scrollThrice()
const player = transcript.locator('.detail-play .play')
await player.click()
const before = await memory()
// A browser that has just tidied up has also forgotten what makes code run fast.
await transcript.waitForTimeout(5000)
const playing = await workPerFrame(transcript, play)
const grown = Math.max(0, (await memory()) - before)
await player.click()
await transcript.locator('.detail-original').getByRole('button', { name: 'Search' }).click()
const searching = await workPerFrame(transcript, search)
await transcript.close()

const aFrame =
  'the main thread works this long for a frame, of 16.7 ms, while a transcript of five hours'
const figures: [string, number[]][] = [
  [
    'the first sentences of five hours stand after the tap on their tab; below 700 ms',
    visits.map(([first]) => first),
  ],
  ['the last ones are there', visits.map(([, rest]) => rest)],
  [`${aFrame} scrolls`, scrolling],
  [`${aFrame} plays`, playing],
  [`${aFrame} is searched`, searching],
  ['playing it for 15 seconds takes this much memory for good, in MB', [grown]],
]

for (const [name, steps] of figures) printFigure(name, steps)
