/**
 * The text view that a phone may have of its own. It reports by events on the element that it draws
 * in: "ready" when it needs a new instance there, "height", "link", "content-tap" and "unavailable".
 */
export interface InlineTextInstance {
  /** Shows a document, as JSON text, in place of the one before. */
  update: (document: string) => void
  setActive: (isActive: boolean) => void
  destroy: () => void
}

/** Browsers have no such view: pages draw their texts themselves. */
export function nativeInlineTextAvailable(): boolean {
  return false
}

export const createNativeInlineText: (host: {
  container: HTMLElement
}) => InlineTextInstance = () => {
  throw new Error('this phone has no text view of its own')
}
