/** Takes one frame; false when it can't. */
type SendFrame = (frame: Uint8Array<ArrayBuffer>) => boolean

let sendFrame: SendFrame | undefined

/** From now on the recorder's sound goes into this connection, until the answer is called. */
export function leadSoundInto(send: SendFrame): () => void {
  sendFrame = send
  return () => {
    if (sendFrame === send) sendFrame = undefined
  }
}

/** 16-bit samples of one channel at 16 kHz. What no open connection takes is only in the file. */
export function streamSound(frame: ArrayBuffer) {
  sendFrame?.(new Uint8Array(frame))
}
