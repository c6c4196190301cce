import { request } from './http/request'
import { localServiceAddress } from './localService'

export interface NetworkStatus {
  isConnected: boolean
}

const lookAgainAfter = 3000
const patience = 2000

const listeners = new Set<(status: NetworkStatus) => void>()
let connected = navigator.onLine
let nextLook = 0

addEventListener('online', lookAtNetwork)
addEventListener('offline', lookAtNetwork)

/** Whether the phone has a connection, answered at once. */
export function isConnected(): boolean {
  return connected
}

/** Calls back at every change; the answer ends it. */
export function onNetworkChange(listener: (status: NetworkStatus) => void): () => void {
  listeners.add(listener)
  return () => listeners.delete(listener)
}

/**
 * A browser without network still reaches a service on this machine, so the service decides then.
 * Resolves when it is known: the phone looks once before the app starts.
 */
export async function lookAtNetwork() {
  const hasService = navigator.onLine || (await serviceAnswers())
  // The browser may have found a network while the service was asked.
  noteConnection(navigator.onLine || hasService)
  clearTimeout(nextLook)
  if (!navigator.onLine) nextLook = setTimeout(lookAtNetwork, lookAgainAfter)
}

async function serviceAnswers() {
  const url = `${localServiceAddress()}/hosts/ping`
  const answer = await request({ url, method: 'GET', timeout: patience })
  return answer.answered && answer.statusCode === 204
}

function noteConnection(isThere: boolean) {
  if (isThere === connected) return
  connected = isThere
  for (const listener of listeners) listener({ isConnected: connected })
}
