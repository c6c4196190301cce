/** In ms. Nobody hears of a region that is as new as its text. */
const untilNoticed = 100
/** In ms. Afterwards, nobody shall come upon the text once more. */
const untilHeard = 5000

let region: HTMLElement | undefined
let timer = 0

/** Has a screen reader say what others see, once it has finished its sentence. */
export function tellScreenReader(text: string) {
  const place = (region ??= addRegion())
  clearTimeout(timer)
  place.textContent = ''
  timer = setTimeout(() => {
    place.textContent = text
    timer = setTimeout(() => (place.textContent = ''), untilHeard)
  }, untilNoticed)
}

function addRegion(): HTMLElement {
  const element = document.createElement('div')
  element.role = 'status'
  // Like the other notes, it stays in reach of the reader while a dialog is open.
  element.className = 'system-note'
  element.style.cssText =
    'position: fixed; width: 1px; height: 1px; overflow: hidden; clip-path: inset(50%)'
  document.body.append(element)
  return element
}
