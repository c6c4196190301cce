import { expect, test, vi } from 'vitest'
import { logFor } from './log'
import { redactLogText } from './secrets'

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

test('no log line shows a secret, and an error without one keeps its stack', () => {
  const line = vi.spyOn(console, 'warn').mockReturnValue()
  const harmless = new Error('no connection')
  const address = 'https://a.b/c.m4a?signature=abc'
  logFor('test', '[Test]').warn(address, harmless, new TypeError(`Not at ${address}`), 404)
  expect(line.mock.lastCall).toEqual([
    'at test',
    '[Test]',
    'https://a.b/c.m4a?signature=[REDACTED]',
    harmless,
    expect.stringMatching(/^TypeError: Not at .*signature=\[REDACTED\]\n/),
    404,
  ])
})
