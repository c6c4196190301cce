/**
 * Writes and reads zip archives in memory. Writing puts each file as a header with its contents,
 * then a list with one entry for each file, then an end record that tells where the list starts;
 * all numbers are little-endian. Reading goes the other way: it finds the end record, walks the
 * list into a map and cuts a file out only when it is asked for.
 */
const signatures = { file: 0x04034b50, entry: 0x02014b50, end: 0x06054b50 }
/** Names are UTF-8. */
const flags = 0x0800
/** The first of January 1980, the earliest day that the format knows. */
const day = 0x0021

/** Packs texts as they are, without making them smaller. */
export function zip(texts: Record<string, string>): Uint8Array<ArrayBuffer> {
  const encoder = new TextEncoder()
  const parts: Uint8Array[] = []
  const entries: Uint8Array[] = []
  let offset = 0
  for (const [path, text] of Object.entries(texts)) {
    const name = encoder.encode(path)
    const contents = encoder.encode(text)
    const size = contents.length
    // The size stands twice, packed and unpacked, because nothing is compressed.
    const sizes = [u32(checksum(contents)), u32(size), u32(size), u16(name.length), u16(0)]
    const common = [u16(20), u16(flags), u16(0), u16(0), u16(day), ...sizes]
    const file = joined([u32(signatures.file), ...common, name, contents])
    const rest = [u16(0), u16(0), u16(0), u32(0), u32(offset)]
    entries.push(joined([u32(signatures.entry), u16(20), ...common, ...rest, name]))
    parts.push(file)
    // An entry points at its file by this offset, so it may grow only after the entry is made. A
    // file "a.txt" holding "hi" takes 30 + 5 + 2 = 37 bytes, so the next entry says 37.
    offset += file.length
  }
  const list = joined(entries)
  const count = u16(entries.length)
  const end = [u32(signatures.end), u16(0), u16(0), count, count, u32(list.length), u32(offset)]
  return joined([...parts, list, ...end, u16(0)])
}

const u16 = (value: number) => Uint8Array.of(value, value >>> 8)
const u32 = (value: number) => Uint8Array.of(value, value >>> 8, value >>> 16, value >>> 24)

export function joined(parts: Uint8Array[]): Uint8Array<ArrayBuffer> {
  const whole = new Uint8Array(parts.reduce((length, part) => length + part.length, 0))
  let at = 0
  for (const part of parts) {
    whole.set(part, at)
    at += part.length
  }
  return whole
}

function checksum(bytes: Uint8Array): number {
  let sum = ~0
  for (const byte of bytes) {
    sum ^= byte
    for (let bit = 0; bit < 8; bit++) sum = (sum >>> 1) ^ (sum & 1 ? 0xedb88320 : 0)
  }
  return ~sum
}

interface Entry {
  method: number
  start: number
  size: number
}

/** Opens an archive; the answer gives the contents of a file in it by its path. */
export function unzip(archive: ArrayBuffer) {
  const view = new DataView(archive)
  const entries = new Map<string, Entry>()
  // The end record takes 22 bytes, but a comment may follow it, so the search goes backwards from
  // the last place where it fits.
  let end = archive.byteLength - 22
  while (end >= 0 && view.getUint32(end, true) !== signatures.end) end--
  if (end < 0) throw new Error('This is no archive')

  let at = view.getUint32(end + 16, true)
  for (let left = view.getUint16(end + 10, true); left > 0; left--) {
    const nameLength = view.getUint16(at + 28, true)
    const name = new TextDecoder().decode(new Uint8Array(archive, at + 46, nameLength))
    const file = view.getUint32(at + 42, true)
    // The file's own header may have an extra field of another length than the list gives, so the
    // start is worked out from that header.
    entries.set(name, {
      method: view.getUint16(at + 10, true),
      size: view.getUint32(at + 20, true),
      start: file + 30 + view.getUint16(file + 26, true) + view.getUint16(file + 28, true),
    })
    at += 46 + nameLength + view.getUint16(at + 30, true) + view.getUint16(at + 32, true)
  }

  return async (path: string): Promise<ArrayBuffer | undefined> => {
    const entry = entries.get(path)
    if (!entry) return undefined
    const packed = archive.slice(entry.start, entry.start + entry.size)
    if (entry.method === 0) return packed
    const unpacked = new Blob([packed]).stream().pipeThrough(new DecompressionStream('deflate-raw'))
    return new Response(unpacked).arrayBuffer()
  }
}
