const lost: { method: string; path: string }[] = []

const send = globalThis.fetch
globalThis.fetch = async (address, request) => {
  const answer = await send(address, request)
  const url = String(address).replace(/\?.*/, '')
  const at = lost.findIndex(({ method, path }) => method === request?.method && url.endsWith(path))
  if (at < 0) return answer
  lost.splice(at, 1)
  throw new TypeError('the connection was lost')
}

/**
 * The service does what it is asked next at this address, such as "api/folders", and the phone never
 * hears of it.
 */
export function loseAnswer(method: string, path: string) {
  const request = { method, path: `/${path}` }
  lost.push(request)
  // What is only read is asked for once more.
  if (method === 'GET') lost.push(request)
}
