/**
 * In ms. Nobody tells when the browser has read the file: a recording of hours takes it a while, and
 * one that asks where the file should go waits for the answer.
 */
export const readWithin = 600_000

/** Puts a file among the user's downloads. */
export function saveFile(file: Blob, name: string) {
  const link = document.createElement('a')
  link.href = URL.createObjectURL(file)
  link.download = name
  link.click()
  setTimeout(() => URL.revokeObjectURL(link.href), readWithin)
}
