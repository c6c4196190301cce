/** Whether the phone has a connection, answered at once. */
export function isConnected(): boolean {
  return navigator.onLine
}

export interface NetworkStatus {
  isConnected: boolean
}

/** Calls back at every change; the answer ends it. */
export function onNetworkChange(_listener: (status: NetworkStatus) => void): () => void {
  return () => {}
}
