/**
 * MP3 files and bare AAC files don't tell where their seconds lie. Browsers guess it from the first
 * ones: they show a wrong length, and jump to another place than the user wants. The contents of an
 * MP4 file tell it exactly, and such a file may hold the same bytes as they are.
 */

/** Where each frame is. All of them sound equally long. */
interface Frames {
  /** What stays the same from frame to frame. */
  kind: FrameKind
  offsets: number[]
  sizes: number[]
}

interface FrameKind {
  codec: 'mp3' | 'aac'
  sampleRate: number
  channels: number
  /** In each frame. */
  samples: number
  /** Of AAC. */
  profile: number
}

interface Frame extends FrameKind {
  /** In bytes, with its header. */
  length: number
  /** Players want AAC without it. */
  headerLength: number
}

/**
 * What to put before the bytes of a file, so that players know its length and find each moment;
 * undefined for files that they know well without it. Only MP3 and AAC files are read to their end.
 */
export async function soundIndex(
  contents: AsyncIterable<Uint8Array>,
): Promise<Uint8Array<ArrayBuffer> | undefined> {
  const reader = frameReader()
  for await (const part of contents) {
    if (!reader.read(part)) return undefined
  }
  const { frames, size } = reader.end()
  return frames && isUneven(frames) && size < maxSize ? writeIndex(frames, size) : undefined
}

/** Whether a browser is known to play such a file. Safari may not take MP3 sound from it. */
export function playsIndexed(userAgent: string) {
  return /(Chrome|Firefox)\//.test(userAgent)
}

/** Its offsets have 32 bits. */
const maxSize = 2 ** 32 - 2 ** 26

/** A constant bit rate makes every place easy to find. Frames then differ by one byte. */
function isUneven({ kind, sizes }: Frames) {
  const first = sizes[0] ?? 0
  return kind.codec === 'aac' || sizes.some((size) => Math.abs(size - first) > 1)
}

/** Those of half a day. Of more, the index takes seconds to write. */
const mostFrames = 2_000_000

/** No frame is longer. */
const maxFrame = 8192

/** Takes a file part by part. */
function frameReader() {
  let frames: Frames | undefined
  let rest = new Uint8Array()
  /** Of the rest in the file. */
  let position = 0
  /** Where the next frame should be. */
  let next = 0
  let isInStep = false

  /** Takes the frames that begin before the limit. False when this is another kind of file. */
  function take(bytes: Uint8Array<ArrayBuffer>, limit: number): boolean {
    for (let at = next - position; at < limit; at = next - position) {
      if (next === 0 && isNamed(bytes, 0, 'ID3')) {
        next = tagLength(bytes)
        continue
      }
      const frame = frameAt(bytes, at)
      // The index has one kind: of a file that was joined from several, players would leave out the rest.
      const isOther = frame ? frames && !isSameKind(frame, frames.kind) : !frames
      if (isOther) return false
      if (frame) note(frame, bytes, at)
      if ((frames?.sizes.length ?? 0) > mostFrames) return false
      isInStep = frame !== undefined
      next += frame?.length ?? 1
    }
    const done = Math.min(next - position, bytes.length)
    rest = bytes.slice(done)
    position += done
    return true
  }

  /** At first and after a damaged place, only two in a row are believed. */
  function frameAt(bytes: Uint8Array, at: number): Frame | undefined {
    const frame = readFrame(bytes, at)
    if (!frame || at + frame.length > bytes.length) return undefined
    if (isInStep && frames && isSameKind(frame, frames.kind)) return frame
    const follower = readFrame(bytes, at + frame.length)
    return follower && isSameKind(frame, follower) ? frame : undefined
  }

  function note(frame: Frame, bytes: Uint8Array, at: number) {
    const isFirst = !frames
    frames ??= { kind: frame, offsets: [], sizes: [] }
    if (isFirst && isDescription(bytes.subarray(at, at + 64))) return
    frames.offsets.push(position + at + frame.headerLength)
    frames.sizes.push(frame.length - frame.headerLength)
  }

  return {
    /** False when this is another kind of file. */
    read(part: Uint8Array) {
      const bytes = joined([rest, part])
      return take(bytes, bytes.length - 2 * maxFrame)
    },
    end() {
      const isKnown = take(rest, rest.length)
      return { frames: isKnown ? frames : undefined, size: position + rest.length }
    },
  }
}

/** Some files begin with a silent frame that tells of the others. */
function isDescription(frame: Uint8Array) {
  return ['Xing', 'Info', 'VBRI'].some((name) => frame.some((_, at) => isNamed(frame, at, name)))
}

function isNamed(bytes: Uint8Array, at: number, name: string) {
  return Array.from(name).every((letter, index) => bytes[at + index] === letter.charCodeAt(0))
}

/** Seven bits a byte. */
function tagLength(bytes: Uint8Array) {
  const size = bytes.subarray(6, 10).reduce((sum, byte) => sum * 128 + (byte & 127), 0)
  const hasFooter = (bytes[5] ?? 0) & 16
  return 10 + size + (hasFooter ? 10 : 0)
}

function isSameKind(one: FrameKind, other: FrameKind) {
  return (
    one.codec === other.codec &&
    one.sampleRate === other.sampleRate &&
    one.samples === other.samples &&
    one.profile === other.profile
  )
}

function readFrame(bytes: Uint8Array, at: number): Frame | undefined {
  if (bytes[at] !== 0xff) return undefined
  // By place: there are many frames, and taking parts of an array is slow.
  const kind = bytes[at + 1] ?? 0
  const rates = bytes[at + 2] ?? 0
  const channels = bytes[at + 3] ?? 0
  if ((kind & 0xf6) === 0xf0) return readAacFrame(bytes.subarray(at, at + 7))
  const version = (kind >> 3) & 3
  const isThirdLayer = (kind & 0xe6) === 0xe2
  const kilobits = (version === 3 ? newBitRates : oldBitRates)[rates >> 4]
  const fullRate = [44_100, 48_000, 32_000][(rates >> 2) & 3]
  if (!isThirdLayer || version === 1 || !kilobits || !fullRate) return undefined
  const sampleRate = fullRate / (version === 3 ? 1 : version === 2 ? 2 : 4)
  const samples = version === 3 ? 1152 : 576
  const padding = (rates >> 1) & 1
  return {
    codec: 'mp3',
    sampleRate,
    samples,
    channels: channels >> 6 === 3 ? 1 : 2,
    profile: 0,
    length: Math.floor((samples * kilobits * 125) / sampleRate) + padding,
    headerLength: 0,
  }
}

/** In kbit/s. */
const newBitRates = [0, 32, 40, 48, 56, 64, 80, 96, 112, 128, 160, 192, 224, 256, 320]
const oldBitRates = [0, 8, 16, 24, 32, 40, 48, 56, 64, 80, 96, 112, 128, 144, 160]

function readAacFrame(header: Uint8Array): Frame | undefined {
  const [, kind = 0, form = 0, a = 0, b = 0, c = 0, blocks = 0] = header
  const sampleRate = aacRates[(form >> 2) & 15]
  const channels = ((form & 1) << 2) | (a >> 6)
  const length = ((a & 3) << 11) | (b << 3) | (c >> 5)
  const headerLength = kind & 1 ? 7 : 9
  if (!sampleRate || !channels || length <= headerLength || blocks & 3) return undefined
  const profile = (form >> 6) + 1
  return { codec: 'aac', sampleRate, samples: 1024, channels, profile, length, headerLength }
}

const aacRates = [
  96_000, 88_200, 64_000, 48_000, 44_100, 32_000, 24_000, 22_050, 16_000, 12_000, 11_025, 8000,
  7350,
]

/** The beginning of an MP4 file, up to where the bytes of the other file follow. */
function writeIndex({ kind, offsets, sizes }: Frames, size: number) {
  const { sampleRate, samples } = kind
  const length = sizes.length * samples
  const milliseconds = Math.round((length / sampleRate) * 1000)
  const type = box('ftyp', text('isom'), [512], text('isommp41'))

  const movie = (start: number) => {
    const places = offsets.map((offset) => offset + start)
    const table = box(
      'stbl',
      box('stsd', [0, 1], soundEntry(kind)),
      box('stts', [0, 1, sizes.length, samples]),
      box('stsc', [0, 1, 1, 1, 1]),
      box('stsz', [0, 0, sizes.length], sizes),
      box('stco', [0, places.length], places),
    )
    const source = box('dinf', box('dref', [0, 1], box('url ', [1])))
    const media = box(
      'mdia',
      box('mdhd', [0, 0, 0, sampleRate, length, 0x55c4_0000]),
      box('hdlr', [0, 0], text('soun'), [0, 0, 0], new Uint8Array(1)),
      box('minf', box('smhd', [0, 0]), source, table),
    )
    const track = box('tkhd', [7, 0, 0, 1, 0, milliseconds, 0, 0, 0, fullVolume, ...upright, 0, 0])
    const rate = 0x1_0000
    const about = [0, 0, 0, 1000, milliseconds, rate, fullVolume, 0, 0, ...upright]
    const nextTrack = 2
    return box('moov', box('mvhd', about, [0, 0, 0, 0, 0, 0, nextTrack]), box('trak', track, media))
  }
  // It is as long whatever it says.
  const start = type.length + movie(0).length + 8
  return joined([type, movie(start), numbers([size + 8]), text('mdat')])
}

const fullVolume = 0x0100_0000
const upright = [0x1_0000, 0, 0, 0, 0x1_0000, 0, 0, 0, 0x4000_0000]

function soundEntry({ codec, sampleRate, channels, profile }: FrameKind) {
  const rateIndex = aacRates.indexOf(sampleRate)
  const config = [(profile << 3) | (rateIndex >> 1), ((rateIndex & 1) << 7) | (channels << 3)]
  const details = codec === 'aac' ? descriptor(5, config) : []
  const codecNumber = codec === 'aac' ? 0x40 : 0x6b
  const decoder = descriptor(4, [codecNumber, 0x15, ...Array<number>(11).fill(0), ...details])
  const stream = descriptor(3, [0, 1, 0, ...decoder, ...descriptor(6, [2])])
  const rate = sampleRate < 2 ** 16 ? sampleRate * 2 ** 16 : 0
  const form = [0, 1, 0, 0, (channels << 16) | 16, 0, rate]
  return box('mp4a', form, box('esds', [0], Uint8Array.from(stream)))
}

function descriptor(tag: number, content: number[]) {
  return [tag, content.length, ...content]
}

function box(name: string, ...parts: (Uint8Array | number[])[]) {
  const content = joined(parts.map((part) => (Array.isArray(part) ? numbers(part) : part)))
  return joined([numbers([content.length + 8]), text(name), content])
}

/** Of 32 bits. */
function numbers(values: number[]) {
  const bytes = new DataView(new ArrayBuffer(values.length * 4))
  values.forEach((value, at) => bytes.setUint32(at * 4, value))
  return new Uint8Array(bytes.buffer)
}

function text(letters: string) {
  return Uint8Array.from(letters, (letter) => letter.charCodeAt(0))
}

function joined(parts: Uint8Array[]) {
  const whole = new Uint8Array(parts.reduce((sum, { length }) => sum + length, 0))
  let at = 0
  for (const part of parts) {
    whole.set(part, at)
    at += part.length
  }
  return whole
}
