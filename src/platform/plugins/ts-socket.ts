import type { Failure } from '../failure'
import { openSocket, type Socket } from '../http/socket'
import { leadSoundInto } from '../recorder/soundStream'

/** In bytes. A connection that is so far behind never catches up. */
const queueLimit = 16 * 2 ** 20

/**
 * The connection to the speech recognition. While it is open, the recorder puts its sound into it
 * by itself. Handlers are registered before the start.
 */
export class NativeSocketTask {
  private socket: Socket | undefined
  private opened = () => {}
  private received = (_event: { data: string }) => {}
  private failed = (_failure: Failure) => {}
  private closed = (_event: { code: number; reason: string }) => {}
  private endSound = () => {}

  /** The headers are a JSON text, the time-out is in ms. No event follows a refusal. */
  start(url: string, headers: string, _protocols: string, timeout: number): boolean {
    this.socket = openSocket({
      url,
      header: JSON.parse(headers),
      timeout,
      onOpen: () => {
        this.endSound = leadSoundInto({
          send: (frame) => this.sendBinary(frame),
          waiting: () => this.socket?.bufferedAmount() ?? 0,
          giveUp: () => this.tellOverflow(),
        })
        this.opened()
      },
      onMessage: (data) => this.received({ data }),
      onError: (failure) => this.failed(failure),
      onClose: (code, reason) => {
        this.endSound()
        this.closed({ code, reason })
      },
    })
    return this.socket !== undefined
  }

  onOpen(handler: () => void) {
    this.opened = handler
  }

  onMessage(handler: (event: { data: string }) => void) {
    this.received = handler
  }

  onError(handler: (failure: Failure) => void) {
    this.failed = handler
  }

  onClose(handler: (event: { code: number; reason: string }) => void) {
    this.closed = handler
  }

  sendText(text: string): boolean {
    return this.socket?.sendText(text) ?? false
  }

  sendBinary(bytes: Uint8Array<ArrayBuffer>): boolean {
    const { socket } = this
    if (!socket) return false
    if (socket.bufferedAmount() + bytes.length <= queueLimit) return socket.sendBinary(bytes)
    this.tellOverflow()
    return false
  }

  private tellOverflow() {
    this.failed({ errCode: -1, errMsg: 'the queue memory of 16 MiB is full' })
  }

  close(code: number, reason: string): boolean {
    this.endSound()
    return this.socket?.close(code, reason) ?? false
  }

  /** Nothing is heard of it any more. */
  destroy() {
    this.opened = this.received = this.failed = this.closed = () => {}
    this.close(1000, '')
    this.socket = undefined
  }
}
