/** A data URL of the bytes. */
export function dataUrl(type: string, bytes: BlobPart): Promise<string> {
  // The reader reports by events, so they are wrapped in a promise. A failed read rejects with the
  // reader's own error.
  return new Promise((resolve, reject) => {
    const reader = new FileReader()
    // `result` may also be a buffer by its type; after `readAsDataURL` it is a string.
    reader.addEventListener('load', () => resolve(String(reader.result)))
    reader.addEventListener('error', () => reject(reader.error))
    reader.readAsDataURL(new Blob([bytes], { type }))
  })
}
