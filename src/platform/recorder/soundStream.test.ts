/*
 * Checks which frames a sound stream sends, keeps and drops as connections come, go, stall or are
 * too slow. A fake recording numbers its frames, so that a fake connection can show exactly which
 * ones reached it. Both meet in the one receiver that soundStream holds for the whole module.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import { leadSoundInto, openSoundStream } from './soundStream'

/** A recording whose frames say in which tenth of a second they were heard. */
function record() {
  const stream = openSoundStream()
  let tenths = 0
  return {
    ...stream,
    hear(count: number) {
      for (let heard = 0; heard < count; heard++) {
        // 3200 bytes at 32 per ms make 100 ms. The count has gone up by the next line, which
        // therefore gives the frame's end.
        const frame = new Uint8Array(3200).fill(tenths++ % 256)
        stream.add(frame.buffer, tenths * 100)
      }
    },
  }
}

/** A connection that can hold so many frames until the network takes them. */
function connect(room = Infinity) {
  const frames: number[] = []
  let waiting = 0
  const giveUp = vi.fn<() => void>()
  const close = leadSoundInto({
    send([tenth = -1]) {
      frames.push(tenth)
      // 100,000 is above the stream's queue limit of 65,536 bytes, so one frame more than the room
      // gets through.
      if (frames.length > room) waiting = 100_000
      return true
    },
    waiting: () => waiting,
    giveUp,
  })
  // A connection left open would receive the next test's sound.
  onTestFinished(close)
  return { frames, close, giveUp, drain: () => (waiting = 0) }
}

const range = (from: number, to: number) => Array.from({ length: to - from }, (_, at) => from + at)

test('what a broken connection may have lost, the next one gets, but for the words that came back', () => {
  const recording = record()
  recording.hear(5)
  expect(recording.position()).toBe(0)
  const first = connect()
  recording.hear(15)
  expect(first.frames).toEqual(range(0, 20))
  expect(recording.position()).toBe(2000)
  recording.noteHeard(1200)
  first.close()
  recording.hear(10)
  expect(recording.position()).toBe(1200)

  const second = connect()
  recording.hear(1)
  expect(second.frames).toEqual(range(12, 31))
  expect(recording.position()).toBe(3100)
})

test('sound that was sent half a minute ago has arrived', () => {
  vi.useFakeTimers({ toFake: ['performance'] })
  onTestFinished(() => void vi.useRealTimers())
  const recording = record()
  const { close } = connect()
  recording.hear(10)
  vi.advanceTimersByTime(31_000)
  recording.hear(10)
  close()
  // The first ten frames are older than 30 s at the second batch and are dropped. The other ten
  // are still in doubt, so the next connection would begin at 1000.
  expect(recording.position()).toBe(1000)
})

test('sound waits while the stream is paused or the network is slow, and the rest follows', () => {
  const recording = record()
  const slow = connect(3)
  recording.pause()
  recording.hear(6)
  expect(slow.frames).toEqual([])
  recording.resume()
  // Resuming sends nothing by itself; the next frame takes the waiting ones along.
  recording.hear(1)
  expect(slow.frames).toEqual(range(0, 4))
  expect(recording.position()).toBe(400)
  slow.drain()
  recording.hear(1)
  expect(slow.frames).toEqual(range(0, 5))
})

test('a gap of minutes costs no more memory, and a network that never catches up is given up', () => {
  const recording = record()
  recording.hear(4000)
  // 400 s were recorded and the last 300 s are kept.
  expect(recording.position()).toBe(100_000)
  const quick = connect(20)
  recording.hear(1)
  expect([quick.frames.length, quick.giveUp.mock.calls]).toEqual([21, []])
  quick.close()

  const slow = connect(0)
  recording.hear(2)
  // The first frame still goes out and leaves by age. At the second, the oldest one is unsent and
  // too old, so everything is dropped and the position jumps to the end.
  expect(slow.giveUp).toHaveBeenCalledOnce()
  expect(recording.position()).toBe(400_300)
})
