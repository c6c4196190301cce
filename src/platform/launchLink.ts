import { decodedPart } from './webAddress'

/**
 * A link that opens the app from outside: the page's address, this mark, and an encoded "vxapp://"
 * address. It may hold a token, so it is never logged or stored, and leaves the address at once.
 */
const mark = '#launch='

let admitted = ''

/** Takes the link out of the address; "" when there is none that the app could open. */
export function takeLinkFromAddress(): string {
  if (!location.hash.startsWith(mark)) return ''
  const link = decodedPart(location.hash.slice(mark.length))
  history.replaceState(history.state, '', location.pathname + location.search)
  return /^vxapp:/i.test(link) ? link : ''
}

/** Keeps the link that the user let through, for the app to take as it launches. */
export function admitLaunchLink(link: string) {
  admitted = link
}

/** The link that opened the app and that nobody took yet, or "". */
export function peekLaunchLink(): string {
  return admitted
}

/** The link that opened the app, or "". The first call takes it away. */
export function takeLaunchLink(): string {
  const link = admitted
  admitted = ''
  return link
}
