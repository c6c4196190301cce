/**
 * Moves the focus into a surface, unless something in it has taken it already. The answer gives it
 * back to where it was, unless it went on.
 */
export function moveFocusTo(surface: HTMLElement): () => void {
  const before = document.activeElement
  if (surface.contains(before)) return () => {}
  surface.focus({ preventScroll: true })
  return () => {
    const isStillThere = surface.contains(document.activeElement)
    if (isStillThere && before instanceof HTMLElement) before.focus({ preventScroll: true })
  }
}
