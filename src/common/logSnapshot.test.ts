/*
 * Pins what a log entry keeps and what it hides. The tables feed values to snapshotForLog, first
 * where only secrets go and then where a limit cuts, and compare the whole result, so the
 * truncated flag is checked along with the text. The last table drives redactLogText on its own
 * with plain, encoded and cut-off texts.
 */
import { expect, test } from 'vitest'
import { redactLogText, snapshotForLog } from './logSnapshot'

const loop: Record<string, unknown> = { name: 'loop' }
loop.self = loop
/**
 * Stands twice side by side, not within itself, so both places must show it in full.
 */
const shared = { name: 'shared' }
const inText = (value: unknown) => JSON.stringify(value, null, 2)
/**
 * Nine objects take the depths 0 to 8, so the 1 inside them sits at depth 9, one past the limit.
 */
const deep = '{"in":'.repeat(9) + '1' + '}'.repeat(9)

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
  expect(snapshotForLog('{name} ?pwd=1').text).toBe('{name} ?pwd=[REDACTED]')
})

// Each case goes past one limit. Lists of 99 stay under the 100 entries, so only the count of
// values can cut them: the root and ten full lists make 1 + 10 × 100 = 1001.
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
      // Object.entries calls this getter because it is enumerable, and the error then replaces the
      // whole text.
      get() {
        throw new Error('gone')
      },
    }),
    '[Unserializable]',
  ],
])('%s is cut', (_, value, text) => {
  expect(snapshotForLog(value)).toEqual({ text, truncated: true })
})

// A name is matched after decoding, so "X%2DTos%2DSignature" counts as a signature, while "design"
// stays although it contains "sig". In "/a=b?x=1?Code=2" the value runs on to the next "&" or "#",
// so the code inside it hides everything after "/a=".
test.each([
  ['Authorization: bearer  abc.def-1" ok', 'Authorization: Bearer [REDACTED]" ok'],
  [
    'https://a.b/c?page=1&X%2DTos%2DSignature=ab/c+d=&x=2#end',
    'https://a.b/c?page=1&X%2DTos%2DSignature=[REDACTED]&x=2#end',
  ],
  ['token=abc&page=1', 'token=[REDACTED]&page=1'],
  ['/web?url=https%3A%2F%2Fa.b%2F%3Fcode%3D1&page=1', '/web?url=[REDACTED]&page=1'],
  ['/a=b?x=1?Code=2', '/a=[REDACTED]'],
  ['?broken=%zz&page=1', '?broken=%zz&page=1'],
  ['?to%6ben=%zz&page=1', '?to%6ben=[REDACTED]&page=1'],
  ['?next=%252Fjoin%253Ftoken%253D1&page=%E4%BC%9A', '?next=[REDACTED]&page=%E4%BC%9A'],
  ['?data=%7B%22token%22%3A%221%22%7D', '?data=[REDACTED]'],
  [
    'see https://a.b/c#scan_ticket=1 or code=1 now',
    'see https://a.b/c#scan_ticket=[REDACTED] or code=[REDACTED] now',
  ],
  [
    'https://media.example/v?id=1&sig=2&design=3',
    'https://media.example/v?id=1&sig=[REDACTED]&design=3',
  ],
  ['opened vxapp://team-join/abc?region=mainland', 'opened vxapp://[REDACTED]'],
  ['data: {"page":"1","token":"a\\"b"}', 'data: {"page":"1","token":"[REDACTED]"}'],
  ['{"sent":"{\\"pwd\\": \\"a', '{"sent":"{\\"pwd\\": \\"[REDACTED]'],
])('%s', (text, expected) => {
  expect(redactLogText(text)).toBe(expected)
})
