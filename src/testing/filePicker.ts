import { vi } from 'vitest'

/** The test browser closes a picker at once. After this, the test answers it with `pick`. */
export function holdFilePickers() {
  vi.spyOn(HTMLInputElement.prototype, 'showPicker').mockReturnValue()
}

export function openFilePicker() {
  return vi.waitUntil(() => document.querySelector<HTMLInputElement>('input[type=file]'))
}

export async function pick(files: File[]) {
  const input = await openFilePicker()
  const picked = new DataTransfer()
  for (const file of files) picked.items.add(file)
  input.files = picked.files
  input.dispatchEvent(new Event('change'))
}
