/*
 * Pins down what snapshotForLog keeps, hides and cuts. The first table holds values that come
 * through whole apart from their secrets, so truncated stays false, and the second holds values
 * that break a limit or can not be read, so it turns true. The test between them covers hidden
 * numeric codes and text that only looks like JSON.
 */
import { expect, test } from 'vitest'
import { snapshotForLog } from './logSnapshot'

const loop: Record<string, unknown> = { name: 'loop' }
loop.self = loop
const shared = { name: 'shared' }
const inText = (value: unknown) => JSON.stringify(value, null, 2)
/**
 * Nine records in one another: the outermost is visited at depth 0 and the ninth at 8, so the 1
 * lands at depth 9, just past the limit, and is the only part replaced.
 */
const deep = '{"in":'.repeat(9) + '1' + '}'.repeat(9)

// A numeric code stays while the same name with a text is hidden. The record named twice is no
// circle, because a part counts as above only while its own entries are visited.
test.each([
  ['a code that tells how it went', { code: 403 }, { code: 403 }],
  ['a code to sign in with', { Code: '403123' }, { Code: '[REDACTED]' }],
  [
    'JSON within a text',
    { body: '[{"otpCode":7}]' },
    { body: inText([{ otpCode: '[REDACTED]' }]) },
  ],
  ['a record within itself', loop, { name: 'loop', self: '[Circular]' }],
  ['a record named twice', [shared, shared], [shared, shared]],
  ['an address as a name', { '/a?token=1': 1 }, { '/a?token=[REDACTED]': '[REDACTED]' }],
  ['a record that writes itself', { toJSON: () => ({ token: 1 }) }, { toJSON: null }],
  ['nothing', undefined, null],
  ['a number too large for JSON', { size: 12n }, { size: '12' }],
])('%s', (_, value, expected) => {
  expect(snapshotForLog(value)).toEqual({ text: inText(expected), truncated: false })
})

test('a request hides every code, and a text that is no JSON stays a text', () => {
  expect(snapshotForLog({ code: 403123 }, true).text).toBe(inText({ code: '[REDACTED]' }))
  // The leading brace makes the snapshot try JSON first; the text comes back unparsed and is
  // redacted as plain text.
  expect(snapshotForLog('{name} ?pwd=1').text).toBe('{name} ?pwd=[REDACTED]')
})

// In the row of many values each inner list costs 100 visits, itself and its 99 entries, so with
// the outer list the last entry of the tenth is visit 1001. No list there passes 100 entries, so
// only the limit on values can cut it.
test.each([
  ['a long text', 'a'.repeat(16_385), 'a'.repeat(16_384)],
  [
    'a long JSON text',
    JSON.stringify(['a'.repeat(16_384)]),
    '[JSON content exceeds snapshot limit]',
  ],
  ['a long list', Array(101).fill(1), inText(Array(100).fill(1))],
  ['a deep record', JSON.parse(deep), expect.stringContaining('"in": "[…]"')],
  [
    'more than a thousand values',
    Array(99).fill(Array(99).fill(1)),
    expect.stringContaining('[…]'),
  ],
  [
    'a record that can not be read',
    Object.defineProperty({}, 'any', {
      enumerable: true,
      // Object.entries runs this getter because the property is enumerable; otherwise it would be
      // skipped and nothing would throw.
      get() {
        throw new Error('gone')
      },
    }),
    '[Unserializable]',
  ],
])('%s is cut', (_, value, text) => {
  expect(snapshotForLog(value)).toEqual({ text, truncated: true })
})
