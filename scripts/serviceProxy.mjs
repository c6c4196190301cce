/**
 * Lets the browser reach the local service through the port that serves the sources.
 *
 * @param {number} port
 */
export function serviceProxy(port) {
  const target = `http://127.0.0.1:${port}`
  return {
    '/hosts': { target, ws: true },
    '/worlds': { target, ws: true },
  }
}
