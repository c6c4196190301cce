import { afterAll } from 'vitest'
import { startApp } from './app.ts'
import { printFigure } from './printFigure.ts'
import { signInByEmail } from './signIn.ts'
import { storedText } from './storedText.ts'

const words = 'we meet again next week'.split(' ')

const app = await startApp({ startsAgain: true })
afterAll(() => app.stop())
// The service hears no sound, and is silent: what it would say comes from here.
await app.phone.addInitScript(() => {
  const phone = globalThis as typeof globalThis & { speech?: WebSocket }
  phone.WebSocket = class extends WebSocket {
    constructor(url: string | URL, protocols?: string | string[]) {
      super(url, protocols)
      if (String(url).includes('/ws/asr/')) phone.speech = this
    }
    override send(data: string | BufferSource | Blob) {
      if (typeof data === 'string') super.send(data)
    }
  }
})

const newcomer = await app.openPage()
await newcomer.getByRole('button', { name: 'Login' }).first().click()
await signInByEmail(app, newcomer, 'ada@example.com')
// The questionnaire for new users takes its place.
await newcomer.locator('.home').waitFor({ state: 'detached' })
await newcomer.close()

const page = await app.openPage()
await page.locator('.workspace-tabbar .record').click()
await page.getByText('Listening').waitFor()
await page.waitForFunction('globalThis.speech?.readyState === 1')

const processor = await app.phone.newCDPSession(page)
await processor.send('Performance.enable')
await processor.send('Emulation.setCPUThrottlingRate', { rate: 4 })

/** In MB, after the browser has tidied up. */
async function memory(): Promise<number> {
  await processor.send('HeapProfiler.collectGarbage')
  const { metrics } = await processor.send('Performance.getMetrics')
  return (metrics.find(({ name }) => name === 'JSHeapUsedSize')?.value ?? 0) / 2 ** 20
}

interface Sentence {
  begin: number
  words: string[]
  isFinal: boolean
}

/** The time from a result of the speech recognition until its last word is drawn, in ms. */
function hear({ begin, words: heard, isFinal }: Sentence): Promise<number> {
  const { speech: socket } = globalThis as typeof globalThis & { speech?: WebSocket }
  const text = heard.join(' ')
  const data = {
    begin_time: begin,
    end_time: begin + heard.length * 200,
    sentence_end: isFinal,
    text,
    text_type: '',
    words: heard.map((word, at) => ({
      begin_time: begin + at * 200,
      end_time: begin + at * 200 + 200,
      punctuation: '',
      text: word,
    })),
  }
  return new Promise((resolve) => {
    const start = performance.now()
    socket?.dispatchEvent(
      new MessageEvent('message', { data: JSON.stringify({ type: 'result', data }) }),
    )
    const look = () => {
      const rows = [...document.querySelectorAll('.record-content article')]
      const isThere = rows.slice(-2).some((row) => row.textContent?.includes(text))
      if (!isThere) requestAnimationFrame(look)
      // The frame that has the word is drawn by then.
      else setTimeout(() => resolve(performance.now() - start))
    }
    requestAnimationFrame(look)
  })
}

let sentences = 0

/** People say one of these in three seconds. */
async function say(count: number): Promise<number[]> {
  const times: number[] = []
  for (const end = sentences + count; sentences < end; sentences++) {
    for (let length = 1; length <= words.length; length++) {
      const sentence = {
        begin: sentences * 3000,
        words: [`${sentences}`, ...words.slice(0, length)],
      }
      times.push(await page.evaluate(hear, { ...sentence, isFinal: length === words.length }))
    }
  }
  return times
}

/** Each word at its best: what differs between rounds is other programs. */
async function measure(): Promise<number[]> {
  const rounds = [await say(5), await say(5), await say(5)]
  return words.flatMap((_, word) => {
    const times = rounds.map((round) => round.filter((_time, at) => at % words.length === word))
    return times[0]?.map((_time, at) => Math.min(...times.map((round) => round[at] ?? 0))) ?? []
  })
}

/** As many finished sentences as a recording has by then, without a look at each. */
async function sayAllUpTo(count: number) {
  await page.evaluate(
    async ([from, to, spoken]) => {
      const { speech: socket } = globalThis as typeof globalThis & { speech?: WebSocket }
      for (let at = from; at < to; at++) {
        const heard = spoken.map((text, index) => {
          const begin_time = at * 3000 + index * 200
          return { begin_time, end_time: begin_time + 200, punctuation: '', text }
        })
        const about = { begin_time: at * 3000, sentence_end: true, text_type: '' }
        const data = { ...about, text: `${at} ${spoken.join(' ')}`, words: heard }
        const message = JSON.stringify({ type: 'result', data })
        socket?.dispatchEvent(new MessageEvent('message', { data: message }))
        if (at % 50 === 0) await new Promise(requestAnimationFrame)
      }
    },
    [sentences, count, words] as const,
  )
  sentences = count
}

/** The time from the tap on Done until the phone has stored the record, in ms. */
async function finish(): Promise<number> {
  // From here on, nobody answers.
  await app.phone.route('**/api/**', () => {})
  const start = performance.now()
  await page.getByRole('button', { name: 'Done' }).click()
  while (!/"duration":[1-9]\d*,"status":"waiting"/.test(await storedText(page, 'local_list')));
  return performance.now() - start
}

await say(2)
const atFirst = await measure()
const before = await memory()
await sayAllUpTo(6000)
const afterFiveHours = await measure()
const growth = Math.max(0, (await memory()) - before).toFixed(1)

const cases = [
  ['a recognised word is drawn in the first minute; "max" should be below 50 ms', atFirst],
  [`the same after five hours and 6,000 sentences, which cost ${growth} MB`, afterFiveHours],
  [
    'the recording is stored after the tap on Done, though nobody answers; below 2 s',
    [await finish()],
  ],
] as const

for (const [name, times] of cases) printFigure(name, times)
