/** Moves the focus into a surface. The answer gives it back to where it was, unless it went on. */
export function moveFocusTo(surface: HTMLElement): () => void {
  const before = document.activeElement
  surface.focus({ preventScroll: true })
  return () => {
    const isStillThere = surface.contains(document.activeElement)
    if (isStillThere && before instanceof HTMLElement) before.focus({ preventScroll: true })
  }
}
