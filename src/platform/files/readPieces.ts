import { pieceSize, type Bytes } from './contentTask'

/** Of the type "bytes", as the bodies of answers are. */
export type ByteStream = ReadableStream<Uint8Array<ArrayBuffer>>

/**
 * Reads on only when `take` is done with what came before, always into the same memory: browsers
 * clear away chunks more slowly than a fast connection brings them. Who gives the memory of a piece
 * away answers with what to use instead. The last piece may be empty.
 */
export async function readPieces(
  stream: ByteStream,
  take: (piece: Bytes) => Promise<ArrayBuffer | void>,
  onRead: (bytes: number) => void = () => {},
): Promise<void> {
  if (!('ReadableStreamBYOBReader' in globalThis)) {
    const whole = await new Response(stream).blob()
    onRead(whole.size)
    await take(whole)
    return
  }
  const reader = stream.getReader({ mode: 'byob' })
  let piece = new ArrayBuffer(pieceSize)
  let filled = 0
  try {
    for (;;) {
      const { done, value } = await reader.read(new Uint8Array(piece, filled))
      if (value) {
        piece = value.buffer
        filled += value.length
        onRead(value.length)
      }
      if (done || filled === pieceSize) {
        piece = (await take(new Uint8Array(piece, 0, filled))) ?? piece
        filled = 0
      }
      if (done) return
    }
  } catch (reason) {
    reader.cancel(reason).catch(() => {})
    throw reason
  }
}
