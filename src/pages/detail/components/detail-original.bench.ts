/*
 * Measures how long the transcript tab works while a long transcript is played, scrolled and
 * searched, and how much memory playing keeps. All measuring happens while the module loads, on a
 * slowed processor and in a fixed order, because the steps share one drawn tab. The benches at the
 * end do no work of their own: they feed the recorded figures to vitest as if time had passed.
 */
import { bench } from 'vitest'
import { cdp } from 'vitest/browser'
import { h, nextTick, render, type Component } from 'vue'
import { longTranscript, transcriptTab } from '../testing/transcriptTab'
import DetailOriginal from './detail-original.vue'

const minute = 60_000

const host = document.createElement('div')
host.style.cssText = 'position: fixed; inset: 0'
document.body.append(host)

/**
 * 6000 sentences of three seconds each make five hours.
 */
let props: object = transcriptTab({ sentences: longTranscript(6000) })
function redraw(changed: object) {
  props = { ...props, ...changed }
  render(h(DetailOriginal as Component, props), host)
}

/** The work of the next frame, in ms: what scrolls, what is drawn, laid out and measured. */
function nextFrame(): Promise<number> {
  return new Promise((resolve) => {
    let start = 0
    // Scroll events come before the animation frame, so the clock starts with whichever is first
    // and keeps that start.
    const begin = () => (start ||= performance.now())
    addEventListener('scroll', begin, { capture: true, once: true })
    requestAnimationFrame(() => {
      begin()
      // An animation frame callback runs before layout and paint. A message sent from it arrives
      // as a task of its own, after that work.
      const { port1, port2 } = new MessageChannel()
      port1.addEventListener('message', () => resolve(performance.now() - start), { once: true })
      // A port listened to with addEventListener delivers nothing until it is started.
      port1.start()
      port2.postMessage('')
    })
  })
}

/** The longest stretch of work that a change asks for, in ms. */
async function workOf(change: () => void): Promise<number> {
  const start = performance.now()
  change()
  await nextTick()
  const times = [performance.now() - start]
  // Effects of a change may reach into later frames, so three more are timed and the longest
  // stretch counts.
  for (let frame = 0; frame < 3; frame++) times.push(await nextFrame())
  return Math.max(...times)
}

const scroller = () => host.querySelector('.detail-transliteration .list .scroller')

async function play(): Promise<number[]> {
  const times: number[] = []
  // One minute in steps of 250 ms: 240 redraws.
  for (let time = 60 * minute; time < 61 * minute; time += 250) {
    const playback = { currentTime: time / 1000, isPlaying: true, isChanging: false }
    times.push(await workOf(() => redraw({ playback: { ...playback, seekRequest: null } })))
  }
  return times
}

async function scroll(): Promise<number[]> {
  const times: number[] = []
  for (let top = 100_000; top < 130_000; top += 150) {
    times.push(await workOf(() => scroller()?.scrollTo({ top })))
  }
  return times
}

async function search(): Promise<number[]> {
  const times: number[] = []
  const field = host.querySelector<HTMLInputElement>('[role=search] input')
  if (!field) throw new Error('there is no search')
  for (const text of ['n', 'ne', 'nex', 'next', 'next w', 'next week', 'next', '']) {
    const type = () => {
      field.value = text
      field.dispatchEvent(new Event('input', { bubbles: true }))
    }
    times.push(await workOf(type))
    // The list moves to what was found.
    for (let frame = 0; frame < 10; frame++) times.push(await nextFrame())
  }
  return times
}

/** Each step at its best: what differs between rounds is the browser tidying up, or other programs. */
async function measure(round: () => Promise<number[]>): Promise<number[]> {
  const rounds = [await round(), await round(), await round()]
  // Rounds of [5, 9], [7, 4] and [6, 8] give [5, 4]. Rounds must have equally many steps, since a
  // missing one would count as 0.
  return rounds[0]?.map((_, step) => Math.min(...rounds.map((times) => times[step] ?? 0))) ?? []
}

/** In MB, after the browser has tidied up. */
async function memory(): Promise<number> {
  await cdp().send('HeapProfiler.collectGarbage')
  const { metrics } = await cdp().send('Performance.getMetrics')
  return (metrics.find(({ name }) => name === 'JSHeapUsedSize')?.value ?? 0) / 2 ** 20
}

// A phone's processor is about a quarter as fast.
await cdp().send('Emulation.setCPUThrottlingRate', { rate: 4 })
// Without this, getMetrics has no figures to give.
await cdp().send('Performance.enable')
redraw({})
await nextFrame()

const scrolling = await measure(scroll)
const playing = await measure(play)
/**
 * The tab has played this minute three times by now, so what it keeps from the first time is not
 * counted as growth.
 */
const before = await memory()
await play()
const grown = Math.max(0, (await memory()) - before)
// Playback goes back to its initial state, so that the search is not measured together with
// playing.
redraw({ playback: transcriptTab({}).playback })
host.querySelector<HTMLElement>('.tools [aria-expanded]')?.click()
await nextTick()
const searching = await measure(search)
await cdp().send('Emulation.setCPUThrottlingRate', { rate: 1 })

const figures: [string, number[]][] = [
  ['playing a transcript of five hours; "max" should fit into a frame of 16.7 ms', playing],
  ['scrolling it', scrolling],
  ['typing into its search', searching],
  ['a minute of playing it takes this much memory for good, in MB', [grown]],
]
for (const [name, steps] of figures) {
  let clock = 0
  let step = 0
  // Each iteration moves a pretended clock on by one recorded figure, and vitest reads that clock
  // through now. With as many iterations as figures and no warm-up, each figure counts once.
  bench(name, () => void (clock += steps[step++ % steps.length] ?? 0), {
    now: () => clock,
    iterations: steps.length,
    time: 0,
    warmupIterations: 0,
    warmupTime: 0,
  })
}
