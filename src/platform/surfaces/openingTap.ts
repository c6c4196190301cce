/**
 * A tap that opens a surface can end on it, and would then press what lies there: clicks count only
 * once a finger was put down on the surface itself.
 */
export function ignoreOpeningTap(surface: HTMLElement) {
  const listen = () => surface.removeEventListener('click', ignoreTap, true)
  surface.addEventListener('click', ignoreTap, true)
  surface.addEventListener('pointerdown', listen, { capture: true, once: true })
}

function ignoreTap(event: MouseEvent) {
  const isFromKeyboard = event.detail === 0
  if (!isFromKeyboard) event.stopPropagation()
}
