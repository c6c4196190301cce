/**
 * Covers the lower part of the page, in px, as a soft keyboard does: no browser opens one for a test
 * or on a computer. 0 takes it away. `scale` is how close the user looks, `shift` how far the browser
 * has moved the page up.
 */
export function coverPage(covered: number, { scale = 1, shift = 0 } = {}) {
  const viewport = window.visualViewport
  if (!viewport) throw new Error('this browser has no visual viewport')
  const values = { height: (innerHeight - covered) / scale, scale, offsetTop: shift }
  for (const [name, value] of Object.entries(values)) {
    Object.defineProperty(viewport, name, { value, configurable: true })
  }
  viewport.dispatchEvent(new Event('resize'))
}
