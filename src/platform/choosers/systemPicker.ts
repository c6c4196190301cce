import { isTapFresh } from '../freshTap'

export interface SystemPicker {
  /** Such as "image/*"; "" for any file. */
  accept: string
  multiple?: boolean
  /** Opens the camera app of a phone. */
  camera?: boolean
}

/** Desktop browsers have no camera app to open. */
export const hasCameraApp = 'capture' in HTMLInputElement.prototype

/** Some browsers give a picture only a moment after their picker has closed. */
const latePicture = 1000

/** Opens the browser's own picker; no files when the user closes it. */
export async function pickFiles({ accept, multiple = false, camera }: SystemPicker) {
  if (!(await isTapFresh())) return []
  const input = document.createElement('input')
  input.type = 'file'
  input.accept = accept
  input.multiple = multiple
  if (camera) input.setAttribute('capture', 'environment')
  input.hidden = true
  document.body.append(input)
  await closing(input)
  input.remove()
  return [...(input.files ?? [])]
}

function closing(input: HTMLInputElement): Promise<void> {
  const closed = new AbortController()
  return new Promise<void>((resolve) => {
    input.addEventListener('change', () => resolve())
    input.addEventListener('cancel', () => resolve())
    // The picker covers the page. A touch on the page means that it closed without a word, unless
    // it was only about to open.
    const touched = () => setTimeout(() => document.hasFocus() && resolve(), latePicture)
    document.addEventListener('pointerdown', touched, { capture: true, signal: closed.signal })
    // Not by a click: in Safari, that opens nothing once the app has waited for something.
    input.showPicker()
  }).finally(() => closed.abort())
}
