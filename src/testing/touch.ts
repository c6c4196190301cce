import { cdp } from 'vitest/browser'
import { sleep } from '@/platform/sleep'

interface Point {
  x: number
  y: number
}

/** In ms. */
const frameTime = 16

/**
 * A real finger: the browser scrolls, taps and cancels as it does on a phone. It presses at `from`;
 * `moveTo` takes as many frames as it has steps.
 */
export async function putFinger(from: Point) {
  await touch('touchStart', [from])
  return held(from, {
    move: (at) => touch('touchMove', [at]),
    lift: () => touch('touchEnd', []),
  })
}

/** The mouse, as a finger. */
export async function pressMouse(from: Point) {
  await mouse('mousePressed', from)
  return held(from, {
    move: (at) => mouse('mouseMoved', at),
    lift: (at) => mouse('mouseReleased', at),
  })
}

interface Pointer {
  move: (at: Point) => Promise<void>
  lift: (at: Point) => Promise<void>
}

function held(from: Point, { move, lift }: Pointer) {
  let at = from
  return {
    async moveTo(to: Partial<Point>, steps = 8) {
      const start = at
      const end = { ...start, ...to }
      for (let step = 1; step <= steps; step++) {
        const part = step / steps
        at = { x: start.x + (end.x - start.x) * part, y: start.y + (end.y - start.y) * part }
        await move(at)
        await sleep(frameTime)
      }
    },
    lift: () => lift(at),
  }
}

export async function swipe(from: Point, to: Partial<Point>, steps?: number) {
  const finger = await putFinger(from)
  await finger.moveTo(to, steps)
  await finger.lift()
}

export async function tap(at: Point) {
  const finger = await putFinger(at)
  await finger.lift()
}

/** Puts a second finger down while one lies at `first`, and lifts both. */
export async function tapWithSecond(first: Point, second: Point) {
  await touch('touchStart', [first, second])
  await touch('touchEnd', [])
}

/** Its taps are close in time, however slow this machine is. */
export async function doubleTap(at: Point) {
  const start = Date.now() / 1000
  for (const time of [start, start + 0.1]) {
    await touch('touchStart', [at], time)
    await touch('touchEnd', [], time + 0.05)
  }
}

export function middleOf(element: Element): Point {
  const { left, top, width, height } = element.getBoundingClientRect()
  return { x: left + width / 2, y: top + height / 2 }
}

/** `timestamp` in seconds; now, unless it is given. */
async function touch(
  type: 'touchStart' | 'touchMove' | 'touchEnd',
  points: Point[],
  timestamp?: number,
) {
  const touchPoints = points.map(inWindow)
  await cdp().send('Input.dispatchTouchEvent', { type, touchPoints, timestamp })
}

async function mouse(type: 'mousePressed' | 'mouseMoved' | 'mouseReleased', at: Point) {
  const isDown = type !== 'mouseReleased'
  const button = { button: 'left', buttons: isDown ? 1 : 0, clickCount: 1 } as const
  await cdp().send('Input.dispatchMouseEvent', { type, ...inWindow(at), ...button })
}

/** The tests run in a frame, which may be scaled; fingers touch the window around it. */
function inWindow({ x, y }: Point): Point {
  const frame = window.frameElement?.getBoundingClientRect() ?? new DOMRect(0, 0, innerWidth)
  const scale = frame.width / innerWidth
  return { x: frame.left + x * scale, y: frame.top + y * scale }
}
