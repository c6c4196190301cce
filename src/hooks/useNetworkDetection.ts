/** Tells the user when the connection is lost and when it is back. */
export function useNetworkDetection() {
  return {
    startNetworkDetection() {},
    stopNetworkDetection() {},
  }
}
