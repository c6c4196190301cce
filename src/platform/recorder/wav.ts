/** In Hz; what speech recognition hears. One channel of 16 bits. */
export const sampleRate = 16_000
const bytesPerSecond = sampleRate * 2

export const headerSize = 44

/** What stands for "not known yet": readers take such a file to its end. */
const unknownSize = 0xffffffff

/** For a file of so many bytes; without a number, for one that still grows. */
export function wavHeader(fileSize?: number): Uint8Array<ArrayBuffer> {
  const header = new DataView(new ArrayBuffer(headerSize))
  const text = (at: number, letters: string) => {
    for (let index = 0; index < letters.length; index++) {
      header.setUint8(at + index, letters.charCodeAt(index))
    }
  }
  const number = (at: number, value: number) => header.setUint32(at, value, true)
  const short = (at: number, value: number) => header.setUint16(at, value, true)
  text(0, 'RIFF')
  number(4, fileSize === undefined ? unknownSize : fileSize - 8)
  text(8, 'WAVEfmt ')
  number(16, 16)
  short(20, 1)
  short(22, 1)
  number(24, sampleRate)
  number(28, bytesPerSecond)
  short(32, 2)
  short(34, 16)
  text(36, 'data')
  number(40, fileSize === undefined ? unknownSize : fileSize - headerSize)
  return new Uint8Array(header.buffer)
}

/** In ms. */
export function soundDuration(fileSize: number): number {
  return (Math.max(0, fileSize - headerSize) / bytesPerSecond) * 1000
}
