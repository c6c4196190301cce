/** Whether the back press was used up here. */
export type BackPressHandler = () => boolean

const handlers: BackPressHandler[] = []

/**
 * Puts a surface (popup, dialog, sheet) in front of the page: it gets the back press first. The
 * answer takes it away again.
 */
export function takeBackPress(handler: BackPressHandler): () => void {
  handlers.push(handler)
  return () => {
    const at = handlers.lastIndexOf(handler)
    if (at >= 0) handlers.splice(at, 1)
  }
}

/** Asks the surfaces, the latest first, until one uses the press up. */
export function pressBackOnSurfaces(): boolean {
  return handlers.toReversed().some((handler) => handler())
}
