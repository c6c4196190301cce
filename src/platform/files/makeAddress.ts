/** Some browsers play only what has a type, and run a file without one as a page of the app. */
const types: Partial<Record<string, string>> = {
  aac: 'audio/aac',
  amr: 'audio/amr',
  flac: 'audio/flac',
  m4a: 'audio/mp4',
  mp3: 'audio/mpeg',
  ogg: 'audio/ogg',
  opus: 'audio/ogg',
  wav: 'audio/wav',
  m4v: 'video/mp4',
  mkv: 'video/x-matroska',
  mov: 'video/quicktime',
  mp4: 'video/mp4',
  webm: 'video/webm',
  gif: 'image/gif',
  jpeg: 'image/jpeg',
  jpg: 'image/jpeg',
  png: 'image/png',
  svg: 'image/svg+xml',
  webp: 'image/webp',
}

/** Makes an address under which this page can show or play a file. */
export async function makeAddress(file: Blob, name: string): Promise<string> {
  const ending = name.replace(/^.*\./s, '').toLowerCase()
  const typed = file.slice(0, file.size, types[ending] ?? 'application/octet-stream')
  // A drawing can hold scripts. Opened in a tab of its own, they must not run as the app.
  return ending === 'svg' ? dataAddress(typed) : URL.createObjectURL(typed)
}

function dataAddress(file: Blob): Promise<string> {
  const reader = new FileReader()
  return new Promise((resolve, reject) => {
    reader.addEventListener('load', () => resolve(String(reader.result)))
    reader.addEventListener('error', () => reject(reader.error))
    reader.readAsDataURL(file)
  })
}
