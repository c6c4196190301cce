/** The last part of a path, which may come from a system that separates with "\". */
export function fileBaseName(path: string): string {
  return path.replace(/^.*[/\\]/s, '')
}

/** Without its dot; "" when the name has none. */
export function fileExtension(path: string): string {
  const name = fileBaseName(path)
  return name.includes('.') ? name.slice(name.lastIndexOf('.') + 1) : ''
}

/** In bytes; every system of files takes such names, a number behind them included. */
const longestName = 200

/**
 * The name under which a file leaves the app: safe on every system, and with its extension. Titles are
 * written by people, who may begin with a dot or end with "v1.2". Signs that join letters and emoji stay.
 */
export function safeFileName(title: string, extension: string, fallback: string): string {
  const ending = extension.replaceAll(/[^a-z\d]/gi, '')
  const isThere = ending !== '' && title.trim().toLowerCase().endsWith(`.${ending.toLowerCase()}`)
  const name = isThere ? title.trim().slice(0, -ending.length - 1) : title
  const safe = name
    .replaceAll(/[\\/:*?"<>|\p{Cc}]|(?![\u200c\u200d])\p{Cf}/gu, '_')
    .replace(/^[\s.]+/, '')
    .trim()
  const short = cutToBytes(safe, longestName).replace(/[\s.]+$/, '') || fallback
  return ending ? `${short}.${ending}` : short
}

function cutToBytes(text: string, bytes: number): string {
  const encoder = new TextEncoder()
  const { read } = encoder.encodeInto(text, new Uint8Array(bytes))
  return text.slice(0, read)
}
