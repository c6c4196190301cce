/**
 * Covers the lower part of the page, in px, as a soft keyboard does: no browser opens one for a test
 * or on a computer. `scale` is how close the user looks. 0 takes it away.
 */
export function coverPage(covered: number, scale = 1) {
  const viewport = window.visualViewport
  if (!viewport) throw new Error('this browser has no visual viewport')
  const values = { height: (innerHeight - covered) / scale, scale }
  for (const [name, value] of Object.entries(values)) {
    Object.defineProperty(viewport, name, { value, configurable: true })
  }
  viewport.dispatchEvent(new Event('resize'))
}
