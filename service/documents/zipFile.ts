/*
 * Builds a ZIP archive in memory, without compression. Each file is a header, its name and its
 * contents; the directory at the end lists them again with their offsets.
 */
import { crc32 } from 'node:zlib'

/** The first day that such files know. */
const day = 0x21

/** Packs texts as they are: they are small, and every reader can open them. */
export function zipFile(files: Record<string, string>) {
  const parts: Buffer[] = []
  const directory: Buffer[] = []
  let offset = 0
  for (const [name, text] of Object.entries(files)) {
    const contents = Buffer.from(text)
    const path = Buffer.from(name)
    // These 26 bytes are the same in both headers. Bytes left at zero count too: method 0 means
    // stored, which is why both sizes are equal.
    const common = Buffer.alloc(26)
    common.writeUInt16LE(20, 0)
    common.writeUInt16LE(day, 8)
    common.writeUInt32LE(crc32(contents), 10)
    common.writeUInt32LE(contents.length, 14)
    common.writeUInt32LE(contents.length, 18)
    common.writeUInt16LE(path.length, 22)

    const place = Buffer.alloc(14)
    // Where this file's own header starts, so `offset` may grow only afterwards.
    place.writeUInt32LE(offset, 10)
    directory.push(Buffer.from('PK\x01\x02\x14\0', 'latin1'), common, place, path)
    const file = [Buffer.from('PK\x03\x04', 'latin1'), common, path, contents]
    offset += lengthOf(file)
    parts.push(...file)
  }
  const end = Buffer.alloc(22)
  end.write('PK\x05\x06', 'latin1')
  end.writeUInt16LE(Object.keys(files).length, 8)
  end.writeUInt16LE(Object.keys(files).length, 10)
  end.writeUInt32LE(lengthOf(directory), 12)
  end.writeUInt32LE(offset, 16)
  return Buffer.concat([...parts, ...directory, end])
}

function lengthOf(parts: Buffer[]) {
  return parts.reduce((length, part) => length + part.length, 0)
}
