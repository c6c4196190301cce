import type { IncomingMessage } from 'node:http'

/**
 * Browsers let the pages of any site send requests to this machine. A site can even give its own
 * name this machine's address: then its pages could read the answers, too.
 * What has a signed address is for everybody who knows it, and for the sandboxed pages of the service,
 * which browsers take for another site.
 */
export function isFromOtherSite({
  method,
  url = '',
  headers: { host = '', origin },
}: IncomingMessage) {
  const isOurHost = /^(localhost|127\.0\.0\.1|\[::1\])(:\d+)?$/.test(host)
  const [path = '', query] = url.split('?', 2)
  const isStored = method === 'GET' && path.includes('/storage/')
  const isSigned = isStored && new URLSearchParams(query).has('signature')
  return !isOurHost || (!isSigned && origin !== undefined && !origin.endsWith(`//${host}`))
}
