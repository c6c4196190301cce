/*
 * Pins down which web addresses, transcript places and to-do ids are accepted from citations, and
 * in what form they come out.
 */
import { expect, it } from 'vitest'
import { parseCitationAnchor, parseTodoCitationId, parseWebSourceUrl } from './citationAnchors'

it('takes a web address apart', () => {
  expect(parseWebSourceUrl(' HTTPS://WWW.Example.org:8080/A?b#c ')).toEqual({
    url: 'HTTPS://WWW.Example.org:8080/A?b#c',
    hostname: 'example.org',
    favicon: 'https://www.example.org:8080/favicon.ico',
  })
  expect(parseWebSourceUrl('http://[::1]:80?x')?.hostname).toBe('[::1]')
})

// Among these are a user name before the host, a port one above 65535, an empty port and an
// encoded letter in the host.
it.each([
  'javascript:alert(1)',
  'ftp://example.org',
  'https://',
  'https://user@example.org/',
  'https://example.org:65536/',
  'https://example.org:/',
  'https://exam%70le.org/',
  'https://[::ffff:1.2.3.4]/',
  'https://example.org/a b',
  'https://example.org/\u0000',
  'https://example.org\\@other.org/',
  'https://example.org/"x',
])('refuses the address %j', (text) => expect(parseWebSourceUrl(text)).toBeNull())

it('reads a place in a transcript', () => {
  expect(parseCitationAnchor('', '12', undefined)).toEqual({ sentenceId: 12 })
  expect(parseCitationAnchor('0', 3, '1')).toEqual({ timeMs: 0, sentenceId: 3, channelId: 1 })
  // A channel alone is no place.
  expect(parseCitationAnchor('abc', undefined, '1')).toBeNull()
  // 17 digits, one more than the pattern takes.
  expect(parseCitationAnchor('12345678901234567', undefined, undefined)).toBeNull()
  expect(parseCitationAnchor(1.5, -1, undefined)).toBeNull()
})

it('reads the id of a to-do', () => {
  // A plain number has no leading zero and at most 19 digits, and it must come as text: the last
  // 42 is refused for its type.
  const ids = ['42', 'tdo_a-B_1', '042', '12345678901234567890', 'tdo_', 'tdo_a/b', 42]
  expect(ids.map(parseTodoCitationId)).toEqual(['42', 'tdo_a-B_1', '', '', '', '', ''])
})
