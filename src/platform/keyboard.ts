/** In px. Bars of the browser also come and go, but none is as high as a keyboard. */
const lowestKeyboard = 120

/** The part of the page that the soft keyboard covers, in px; 0 while it is closed. */
export function keyboardHeight(): number {
  const viewport = window.visualViewport
  if (!viewport) return 0
  const whole = Math.max(innerHeight, document.documentElement.clientHeight)
  const covered = Math.round(whole - viewport.height * viewport.scale)
  return covered < lowestKeyboard ? 0 : covered
}

/**
 * How far the browser has moved the page up, in px, so that the keyboard leaves the field in sight. What
 * is kept above the keyboard comes down by as much, or it stands too high.
 */
export function pageShift(): number {
  const { offsetTop = 0, scale = 1 } = window.visualViewport ?? {}
  // Who looks closer moves the page themselves.
  return scale > 1 ? 0 : Math.min(Math.round(offsetTop), keyboardHeight())
}

/** Tells it now and at each change, until the answer is called. */
export function watchPageShift(changed: (shift: number) => void): () => void {
  const watched = new AbortController()
  const look = () => changed(pageShift())
  for (const event of ['resize', 'scroll']) {
    window.visualViewport?.addEventListener(event, look, { signal: watched.signal })
  }
  look()
  return () => watched.abort()
}

/** Tells each new height until the answer is called. */
export function watchKeyboardHeight(changed: (height: number) => void): () => void {
  let height = keyboardHeight()
  const look = () => {
    const now = keyboardHeight()
    if (now === height) return
    height = now
    changed(now)
  }
  window.visualViewport?.addEventListener('resize', look)
  return () => window.visualViewport?.removeEventListener('resize', look)
}

/** Whether a key only ends a word that the keyboard composes. Safari tells that by the code alone. */
export const isComposing = (press: KeyboardEvent) => press.isComposing || press.keyCode === 229

/**
 * What stands in the field in which somebody types. Unlike `v-model`, it has the word that the keyboard is
 * still composing: on many phones that is every word.
 */
export function typedText({ target }: Event): string {
  const isField = target instanceof HTMLInputElement || target instanceof HTMLTextAreaElement
  return isField ? target.value : ''
}

/** Harmless while it is closed. */
export function hideKeyboard() {
  const focused = document.activeElement
  if (focused instanceof HTMLElement && focused.matches('input, textarea, [contenteditable]')) {
    focused.blur()
  }
}

/**
 * A field that leaves the page leaves its caret behind. The browser then looks for a place for it in
 * every frame, and the whole app scrolls half as fast.
 */
export function dropLostCarets() {
  document.addEventListener('focusout', ({ target }) => {
    const isField = target instanceof HTMLElement && target.matches('input, textarea')
    const selection = getSelection()
    if (isField && selection?.type === 'Caret') selection.removeAllRanges()
  })
}
