import { openSocket, type Socket } from './http/socket'
import { localServiceAddress } from './localService'
import { readStorage, removeStorage, writeStorage } from './storage'

/** In ms. */
const firstPause = 1000
/** Nobody else tells that the provider is there again. It keeps what it has to say for a while. */
const longestPause = 10_000

/** The provider serves both regions at one address. */
export function pushAddress(): string {
  return `${localServiceAddress()}/hosts/mainland/push`
}

const key = 'push_key'

/** Proves to the provider which phone this is. */
export function pushHeader() {
  if (!readStorage(key)) writeStorage(key, crypto.randomUUID() + crypto.randomUUID())
  return { Authorization: String(readStorage(key)) }
}

/** From now on the provider takes the phone for another one: what was meant for this one is lost. */
export function forgetPushKey() {
  removeStorage(key)
}

/**
 * Stays connected until the answer is called, also in the background. While that fails, it tries
 * less and less often, and at once when the user is back.
 */
export function keepPushConnection(received: (text: string) => void): () => void {
  const end = new AbortController()
  let socket: Socket | undefined
  let pause = firstPause
  let nextTry = 0

  function connect() {
    clearTimeout(nextTry)
    socket ??= openSocket({
      url: `${pushAddress().replace(/^http/, 'ws')}/phone`,
      header: pushHeader(),
      onOpen: () => (pause = firstPause),
      onMessage: (text) => end.signal.aborted || received(text),
      onError() {},
      onClose() {
        socket = undefined
        if (end.signal.aborted) return
        nextTry = setTimeout(connect, pause)
        pause = Math.min(pause * 2, longestPause)
      },
    })
  }

  connect()
  const userIsBack = () => document.hidden || connect()
  document.addEventListener('visibilitychange', userIsBack, { signal: end.signal })
  return () => {
    end.abort()
    clearTimeout(nextTry)
    socket?.close(1000, '')
  }
}
