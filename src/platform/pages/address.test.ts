import { expect, test } from 'vitest'
import { pageUrl, readPageAddress } from './address'

test.each([
  ['/pages/qa/qa', {}],
  ['/pages/qa/qa?', {}],
  ['/pages/qa/qa?a=1&b=&c', { a: '1', b: '', c: '' }],
  [
    '/pages/qa/qa?url=https%3A%2F%2Fx.example%2F%3Fs%3Da%252Bb',
    { url: 'https://x.example/?s=a%2Bb' },
  ],
  ['/pages/qa/qa?url=/pages/a?b=c', { url: '/pages/a?b=c' }],
  [
    '/pages/qa/qa?name=100%&text=%E4%B8%AD%E6%96%87%&bad=%FF%20',
    { name: '100%', text: '中文%', bad: '%FF%20' },
  ],
  ['/pages/qa/qa?plus=a+b', { plus: 'a+b' }],
])('%s', (url, query) => {
  const address = readPageAddress(url)
  expect(address.path).toBe('/pages/qa/qa')
  expect({ ...address.query }).toEqual(query)
})

test('a query has no keys but its own', () => {
  const { query } = readPageAddress('/pages/qa/qa?__proto__=x')
  expect(query['constructor']).toBeUndefined()
  expect(Object.entries(query)).toEqual([['__proto__', 'x']])
})

test('a page gets the values that its address was made with', () => {
  const query = {
    record_id: 'aud_1',
    url: 'https://x.example/?sign=a%2Bb%3D&next=/pages/qa/qa?b=c#part',
    name: '100% & "R+D" = 🎙️',
    empty: '',
  }
  const { path, query: read } = readPageAddress(pageUrl('/pages/qa/qa', query))
  expect(path).toBe('/pages/qa/qa')
  expect({ ...read }).toEqual(query)
  expect(pageUrl('/pages/qa/qa', { type: undefined })).toBe('/pages/qa/qa')
  expect(pageUrl('/pages/qa/qa', { cut: '🎙\ud83c' })).toBe('/pages/qa/qa?cut=%F0%9F%8E%99%EF%BF%BD')
})
