import { isSafari } from './device'

/** In ms and px. */
const quick = 300
const near = 30

let lastTap = { time: -Infinity, x: 0, y: 0 }
let isIgnored = false

/**
 * For whatever opens or closes a page or a surface. A double tap on its button means one tap: the
 * second half would press whatever lies there now.
 */
export function ignoreSecondTap() {
  isIgnored = true
}

addEventListener('click', lookForSecondTap, true)

function lookForSecondTap(event: MouseEvent) {
  const isFromFinger = event.detail > 0
  if (!isFromFinger) return
  const { timeStamp: time, clientX: x, clientY: y } = event
  const isClose = time - lastTap.time < quick && Math.hypot(x - lastTap.x, y - lastTap.y) < near
  lastTap = { time, x, y }
  // On iPhones, each tap counts as a first one.
  const isSecond = event.detail > 1 || (isSafari() && isClose)
  if (!isSecond) isIgnored = false
  if (!isIgnored) return
  event.preventDefault()
  event.stopPropagation()
}
