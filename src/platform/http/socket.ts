import type { Failure } from '../failure'

export interface SocketCall {
  url: string
  /** Only our own service reads them: browsers can't send headers with a socket. */
  header?: Record<string, string>
  /** In ms, until it is open. */
  timeout?: number
  onOpen: () => void
  /** Text frames, in order. */
  onMessage: (text: string) => void
  /** `onClose` follows. */
  onError: (failure: Failure) => void
  onClose: (code: number, reason: string) => void
}

export interface Socket {
  /** Whether the frame was taken for sending. */
  sendText: (text: string) => boolean
  sendBinary: (bytes: Uint8Array<ArrayBuffer>) => boolean
  /** Whether closing started; `onClose` tells when it's done. */
  close: (code: number, reason: string) => boolean
  /** What was taken and is not on its way yet, in bytes. */
  bufferedAmount: () => number
}

/** Answers nothing when the address can't be opened; no calls follow then. */
export function openSocket(call: SocketCall): Socket | undefined {
  const socket = connect(call)
  if (!socket) return undefined

  const patience = setTimeout(() => socket.close(), call.timeout ?? 60_000)
  socket.addEventListener('open', () => {
    clearTimeout(patience)
    call.onOpen()
  })
  socket.addEventListener('message', ({ data }) => {
    if (typeof data === 'string') call.onMessage(data)
  })
  socket.addEventListener('error', () =>
    call.onError({ errCode: -1, errMsg: 'connectSocket:fail' }),
  )
  socket.addEventListener('close', ({ code, reason }) => {
    clearTimeout(patience)
    call.onClose(code, reason)
  })

  const isOpen = () => socket.readyState === WebSocket.OPEN
  const send = (frame: string | Uint8Array<ArrayBuffer>) => {
    if (isOpen()) socket.send(frame)
    return isOpen()
  }
  return {
    sendText: send,
    sendBinary: send,
    close(code, reason) {
      const isUnderWay = socket.readyState < WebSocket.CLOSING
      if (isUnderWay) socket.close(code, reason)
      return isUnderWay
    },
    bufferedAmount: () => socket.bufferedAmount,
  }
}

function connect({ url, header }: SocketCall) {
  try {
    return new WebSocket(
      new URL(url),
      header && ['voxiny', `headers.${base64Url(JSON.stringify(header))}`],
    )
  } catch {
    return undefined
  }
}

/** Subprotocols are tokens: they may hold neither "+" nor "/" nor "=". */
function base64Url(text: string) {
  const bytes = new TextEncoder().encode(text)
  const base64 = btoa(String.fromCharCode(...bytes))
  return base64.replaceAll('+', '-').replaceAll('/', '_').replaceAll('=', '')
}
