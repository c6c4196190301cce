/** In ms: on, off, on ... */
const patterns = { light: [10], medium: [30], reminder: [400, 200, 400] }

/** Phones whose browser can't vibrate stay still. */
export function vibrateSync(style: keyof typeof patterns) {
  navigator.vibrate?.(patterns[style])
}
