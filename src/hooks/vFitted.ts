/** For browsers without "field-sizing": a text field grows with its text, up to its greatest height. */
export const vFitted = { mounted: fit, updated: fit }

function fit(field: HTMLTextAreaElement) {
  if (CSS.supports('field-sizing', 'content')) return
  field.style.height = 'auto'
  field.style.height = `${Math.max(field.offsetHeight, field.scrollHeight)}px`
}
