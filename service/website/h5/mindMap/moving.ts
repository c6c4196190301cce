/** Where the middle of the map stands on the screen, and how large it is. */
export interface View {
  x: number
  y: number
  scale: number
}

const largestScale = 3
/** In halvings of the map's size: a mouse's wheel turns in large steps. */
const largestStep = 0.3

/** Lets the user drag the map, and zoom it with two fingers or a wheel. */
export function letMove(
  surface: Element,
  view: () => View,
  change: (view: View) => void,
  smallestScale: () => number,
) {
  const fingers = new Map<number, { x: number; y: number }>()

  surface.addEventListener('pointerdown', (event) => {
    const finger = event as PointerEvent
    surface.setPointerCapture(finger.pointerId)
    fingers.set(finger.pointerId, { x: finger.clientX, y: finger.clientY })
  })
  surface.addEventListener('pointermove', (event) => {
    const finger = event as PointerEvent
    if (!fingers.has(finger.pointerId)) return
    const before = grip()
    fingers.set(finger.pointerId, { x: finger.clientX, y: finger.clientY })
    const now = grip()
    const factor = before.spread && now.spread ? now.spread / before.spread : 1
    const { x, y, scale } = zoomed(view(), factor, before)
    change({ x: x + now.x - before.x, y: y + now.y - before.y, scale })
  })
  for (const end of ['pointerup', 'pointercancel']) {
    surface.addEventListener(end, (event) => fingers.delete((event as PointerEvent).pointerId))
  }

  const turned = (event: Event) => {
    const { deltaY, clientX, clientY, ctrlKey } = event as WheelEvent
    event.preventDefault()
    // Two fingers on a touch pad that pinch come as a wheel with this key, in small steps.
    const step = deltaY * (ctrlKey ? 0.02 : 0.002)
    const factor = 2 ** -Math.max(-largestStep, Math.min(largestStep, step))
    change(zoomed(view(), factor, { x: clientX, y: clientY }))
  }
  surface.addEventListener('wheel', turned, { passive: false })

  /** The middle of all fingers, and how far they are from it. */
  function grip() {
    const all = [...fingers.values()]
    const x = all.reduce((sum, finger) => sum + finger.x, 0) / all.length
    const y = all.reduce((sum, finger) => sum + finger.y, 0) / all.length
    const spread = all.reduce((sum, finger) => sum + Math.hypot(finger.x - x, finger.y - y), 0)
    return { x, y, spread }
  }

  /** The point stays where it is. */
  function zoomed({ x, y, scale }: View, factor: number, point: { x: number; y: number }): View {
    const wanted = Math.min(largestScale, Math.max(smallestScale(), scale * factor))
    const grown = wanted / scale
    return { x: point.x + (x - point.x) * grown, y: point.y + (y - point.y) * grown, scale: wanted }
  }
}
