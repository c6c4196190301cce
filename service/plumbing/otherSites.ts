import type { IncomingMessage } from 'node:http'

/**
 * Browsers let the pages of any site send requests to this machine. A site can even give its own
 * name this machine's address: then its pages could read the answers, too.
 */
export function isFromOtherSite({ headers: { host = '', origin } }: IncomingMessage) {
  const isOurHost = /^(localhost|127\.0\.0\.1|\[::1\])(:\d+)?$/.test(host)
  return !isOurHost || (origin !== undefined && !origin.endsWith(`//${host}`))
}
